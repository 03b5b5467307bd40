import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { expect } from "vitest";
import type { Block } from "../../model/records.ts";
import { marks } from "../contract.ts";
import { BlockEditor } from "./BlockEditor.tsx";
import { readList } from "./testLists.ts";

let root: Root | undefined;
let current: Block[] = [];
let change: (blocks: Block[]) => void = () => {};

function TestPage({ start }: { start: Block[] }) {
  const [blocks, setBlocks] = useState(start);
  current = blocks;
  change = setBlocks;
  // As in a real page, a change takes its way through a store before it is drawn.
  const store = (next: Block[]) => queueMicrotask(() => queueMicrotask(() => setBlocks(next)));
  return (
    <div style={{ padding: "20px 80px" }}>
      <BlockEditor blocks={blocks} onChange={store} sourcePageId="page" />
    </div>
  );
}

/** Shows an editor with some blocks in the test's browser, and answers them. */
export async function openPage(start: string | Block[]): Promise<Block[]> {
  closePage();
  const blocks = typeof start === "string" ? readList(start) : start;
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  root.render(<TestPage start={blocks} />);
  await expect.poll(() => document.querySelectorAll(marks.editable).length).toBeGreaterThan(0);
  return blocks;
}

export const pageBlocks = (): Block[] => current;
/** Replaces the blocks from outside, as undo and other people do. */
export const replaceBlocks = (blocks: Block[]): void => change(blocks);

export function closePage(): void {
  root?.unmount();
  root = undefined;
}
