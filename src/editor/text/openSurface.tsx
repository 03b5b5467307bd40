/*
 * Mounts the block editor on an otherwise empty document and lets tests drive and read it from
 * outside React. The state lives in TestPage, which copies its blocks and its setter into module
 * variables at each draw; the readers and the changes from elsewhere go through these. There is
 * one page at a time, and it has to be opened before anything is read or pressed.
 */
import "../../ui/base.css";
import { type ReactNode, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { expect } from "vitest";
import { userEvent } from "vitest/browser";
import { createBlock } from "../../model/constructors.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import type { BlockEditorProps } from "../contract.ts";
import { BlockEditor } from "../list/BlockEditor.tsx";
import { focusBlock, getSelectionOffsets } from "./caret.ts";

/*
 * A page with real surfaces for browser tests. Texts carry their caret: "a|b", or their selection:
 * "a|bc|d". What people press stands beside them.
 */

let root: Root | null = null;
let blocks: Block[] = [];
/**
 * Does nothing until the first draw puts the real setter here.
 */
let write: (blocks: Block[]) => void = () => {};

type PageProps = Omit<BlockEditorProps, "blocks" | "onChange">;

function TestPage({
  start,
  props,
  around,
}: {
  start: Block[];
  props: PageProps;
  around(page: ReactNode): ReactNode;
}) {
  // The start list counts only for the first draw; afterwards the state is the truth.
  const [current, setCurrent] = useState(start);
  // Set while drawing, so readers get the blocks last drawn, and a change shows up only after the
  // next draw. That is why tests poll.
  blocks = current;
  write = setCurrent;
  return around(
    <div style={{ padding: "60px 90px" }}>
      <BlockEditor {...props} blocks={current} onChange={setCurrent} sourcePageId="page" />
    </div>,
  );
}

export const currentBlocks = (): Block[] => blocks;
/**
 * A block without text appears by its type, so the list keeps one entry for each outer block.
 */
export const contents = (): string[] =>
  blocks.map((block) => ("content" in block ? block.content : block.type));
/**
 * Gives the first surface in document order, whether or not it has the focus.
 */
export const firstSurface = (): HTMLElement => {
  const surface = document.querySelector<HTMLElement>('[data-editable="true"]');
  if (!surface) throw new Error("No surface is on the screen");
  return surface;
};

/** Another device or person changes the first text. */
export function changeElsewhere(content: string): void {
  // Sets the state directly, so the text reaches the surface as new props and not as an edit. It
  // builds on the last drawn blocks: wait for a draw between two calls.
  write(blocks.map((block, index) => (index === 0 ? ({ ...block, content } as Block) : block)));
}

/** Another device or person removes a block. */
export function removeElsewhere(index: number): void {
  write(blocks.toSpliced(index, 1));
}

/**
 * Resolves once the blocks are on the screen, because render itself returns before anything is
 * drawn. Nested blocks may add shells beyond those of the list, hence "at least".
 */
export async function openBlocks(
  list: Block[],
  props: PageProps = {},
  around: (page: ReactNode) => ReactNode = (page) => page,
): Promise<void> {
  // The old root has to let go of its element before the body is emptied.
  closePage();
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  root.render(<TestPage start={list} props={props} around={around} />);
  await expect
    .poll(() => document.querySelectorAll(".block-shell").length)
    .toBeGreaterThanOrEqual(list.length);
}

/**
 * May be called again without harm. The blocks last drawn stay readable.
 */
export function closePage(): void {
  root?.unmount();
  root = null;
}

/** Opens a page whose first block is focused with the caret or selection of its text. */
export async function openText(
  marked: string,
  { type = "paragraph", ...props }: PageProps & { type?: TextBlock["type"] } = {},
): Promise<void> {
  // "a|b" leaves the third part undefined and puts the caret at 1. "a|bc|d" selects from 1 to 3.
  // Without a mark the caret goes to the end.
  const [before = "", middle = "", after] = marked.split("|");
  const block = createBlock(type, before + middle + (after ?? ""));
  await openBlocks([block], props);
  const end = after === undefined ? before.length : before.length + middle.length;
  focusBlock(block.id, [before.length, end]);
  // Keys go to the element with the focus, so pressing must wait for it.
  await expect.poll(() => document.activeElement).toBe(firstSurface());
}

/** The focused text with its caret, checked against what is stored. */
export function markedText(): string {
  const surface = document.activeElement;
  // Answers with a text rather than an error, so that a poll shows what it last saw.
  if (!(surface instanceof HTMLElement) || !surface.matches('[data-editable="true"]')) return "(no focus)";
  const { start, end, text } = getSelectionOffsets(surface);
  const id = surface.closest<HTMLElement>(".block-shell")?.dataset.blockId;
  const block = blocks.find((candidate) => candidate.id === id);
  // A difference between screen and state comes back in place of the marked text, so comparisons
  // with markedText fail on it.
  if (block && "content" in block && block.content !== text) return `shown ${text}, stored ${block.content}`;
  const selected = start === end ? "" : `${text.slice(start, end)}|`;
  return `${text.slice(0, start)}|${selected}${text.slice(end)}`;
}

/**
 * Braces name keys: "{Enter}" presses one, "{Shift>}" holds it down and "{/Shift}" lets it go.
 */
export const press = (keys: string): Promise<void> => userEvent.keyboard(keys);
