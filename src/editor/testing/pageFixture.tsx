import { type ReactNode, useSyncExternalStore } from "react";
import { createRoot, type Root } from "react-dom/client";
import { expect } from "vitest";
import { userEvent } from "vitest/browser";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import { marks } from "../../seams/blockMarks.ts";
import type { BlockEditorProps } from "../../seams/blockProps.ts";
import { merging } from "../../store/merging.ts";
import { BlockEditor } from "../list/BlockEditor.tsx";
import { selecting } from "../move/selection/selecting.ts";
import { getSelectionOffsets } from "../text/caret.ts";
import { focusBlock } from "../text/focusBlock.ts";
import { readList } from "./listFixture.ts";

/*
 * A page in the test's browser. Texts carry their caret: "a|b", or their selection: "a|bc|d". What
 * people press stands beside them.
 */

let root: Root | null = null;
let blocks: Block[] = [];
const listeners = new Set<() => void>();

/** Takes new blocks over and has them drawn, as the store of a workspace does. */
function write(next: Block[]): void {
  blocks = next;
  for (const listener of listeners) listener();
}

/** Calls back after every change of the blocks; each is one step of undo. */
export function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

type PageProps = Omit<BlockEditorProps, "blocks" | "onChange">;

function TestPage(props: PageProps) {
  const current = useSyncExternalStore(subscribe, () => blocks);
  return (
    <div style={{ padding: "60px 90px" }}>
      <BlockEditor {...props} blocks={current} onChange={write} sourcePageId="page" />
    </div>
  );
}

export const currentBlocks = (): Block[] => blocks;
export const contents = (): string[] =>
  blocks.map((block) => ("content" in block ? block.content : block.type));
export const firstSurface = (): HTMLElement => {
  const surface = document.querySelector<HTMLElement>(marks.editable);
  if (!surface) throw new Error("No surface is on the screen");
  return surface;
};

/** Replaces the blocks from outside, as undo does. */
export const replaceBlocks = write;

/** Another device or person changes the first text. */
export function changeElsewhere(content: string): void {
  write(blocks.map((block, index) => (index === 0 ? ({ ...block, content } as Block) : block)));
}

/** Another device or person presses Enter in the first text. */
export function splitElsewhere(before: string, after: string): void {
  const [first, ...others] = blocks;
  write([{ ...first, content: before } as Block, createBlock("paragraph", after), ...others]);
}

/** Another device or person presses Backspace at the start of the second text. */
export function joinElsewhere(): void {
  const [first, , ...others] = blocks;
  write([{ ...first, content: contents().slice(0, 2).join("") } as Block, ...others]);
}

/** Another device or person removes a block. */
export function removeElsewhere(index: number): void {
  write(blocks.toSpliced(index, 1));
}

/** Shows blocks, or a list written as `readList` reads it. */
export async function openBlocks(
  start: string | Block[],
  props: PageProps = {},
  around: (page: ReactNode) => ReactNode = (page) => page,
): Promise<void> {
  closePage();
  // What others change comes to a page through this code; people also have what selects by then.
  await Promise.all([merging.fetch(), selecting.fetch()]);
  blocks = typeof start === "string" ? readList(start) : start;
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  root.render(around(<TestPage {...props} />));
  await expect
    .poll(() => document.querySelectorAll(".block-shell").length)
    .toBeGreaterThanOrEqual(blocks.length);
}

export function closePage(): void {
  root?.unmount();
  root = null;
}

/** Opens a page whose first block is focused with the caret or selection of its text. */
export async function openText(
  marked: string,
  { type = "paragraph", ...props }: PageProps & { type?: TextBlock["type"] } = {},
): Promise<void> {
  const [before = "", middle = "", after] = marked.split("|");
  const block = createBlock(type, before + middle + (after ?? ""));
  await openBlocks([block], props);
  const end = after === undefined ? before.length : before.length + middle.length;
  focusBlock(block.id, [before.length, end]);
  await expect.poll(() => document.activeElement).toBe(firstSurface());
}

/** The focused text with its caret, checked against what is stored. */
export function markedText(): string {
  const surface = document.activeElement;
  if (!(surface instanceof HTMLElement) || !surface.matches(marks.editable)) return "(no focus)";
  const { start, end, text } = getSelectionOffsets(surface);
  const id = surface.closest<HTMLElement>(".block-shell")?.dataset.blockId;
  const block = blocks.find((candidate) => candidate.id === id);
  if (block && "content" in block && block.content !== text) return `shown ${text}, stored ${block.content}`;
  const selected = start === end ? "" : `${text.slice(start, end)}|`;
  return `${text.slice(0, start)}|${selected}${text.slice(end)}`;
}

export const press = (keys: string): Promise<void> => userEvent.keyboard(keys);
