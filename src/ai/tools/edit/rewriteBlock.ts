import { becomeKind } from "../../../model/blocks/becomeKind.ts";
import { withChildren } from "../../../model/blocks/nesting.ts";
import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { dropEmptyPlaceholder, isNestingBlock } from "../../../model/pageRules.ts";
import type { Block } from "../../../model/records.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { readBack } from "../../markdown/readBack.ts";
import { idsIn } from "../keptNames.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet, walkBlocks } from "../toolRecords.ts";
import { ownText } from "./findBlockByLine.ts";
import { staysText, type Written } from "./rewriteText.ts";
import { leavesOut } from "./sentLines.ts";

const firstLine = (block: Block): string => printLines([block])[0]?.text ?? block.type;

/** Whether Markdown can stand for a block: it holds text, or is a button that Markdown can write. */
const isText = (block: Block): boolean =>
  ownText(block) !== undefined || (block.type === "button" && firstLine(block).startsWith("<button href="));

export function refuseUnlessText(block: Block, name = firstLine(block)): void {
  if (isText(block)) return;
  throw new BuildError(
    `${quoteSnippet(name)} isn't text, so edit_page only puts Markdown before or after it. Use edit_dashboard for views and update_rows or edit_views for databases.`,
  );
}

/** What a call names of a block, and how. */
export interface Naming {
  /** Each of its lines, and not only the first. */
  isWhole: boolean;
  /** Without the marker of its line: the text that comes may lack it, too. */
  isByWords: boolean;
}

/** What a field says, whatever ids were made for it. */
const saying = (block: Block | undefined, field: string) =>
  JSON.stringify(block?.[field as keyof Block], (key, value) => (key === "id" ? undefined : value));

/** A block of the same kind as it was sent, with all that Markdown cannot say. */
function withChanges(block: Block, sent: Block): Block {
  const lines = printLines([{ ...block, children: [] }]).map(({ text }) => text);
  const [said, ...others] = parseBlockMarkdown(lines.join("\n"));
  // Further lines of a text are read as blocks of their own: then its first line alone came.
  const isCut = (field: string) => field === "content" && (others.length > 0 || said?.children);
  const next: Record<string, unknown> = { ...block };
  for (const field of new Set([...Object.keys(said ?? {}), ...Object.keys(sent)])) {
    if (field === "id" || field === "children") continue;
    if (saying(said, field) === saying(sent, field) && !isCut(field)) continue;
    if (sent[field as keyof Block] === undefined) delete next[field];
    else next[field] = sent[field as keyof Block];
  }
  return next as unknown as Block;
}

/** What was sent for a block, read as what that was. */
function readFor(block: Block, sent: readonly string[], { isByWords }: Pick<Naming, "isByWords">): Block[] {
  const blocks = readBack(sent.join("\n"), [block]);
  const [first, ...others] = blocks;
  const [line = ""] = sent;
  if (!first || first.id === block.id) return blocks;
  if (block.type === "paragraph" && isMarkedText(first) && staysText(line, block.content))
    return [{ id: first.id, type: "paragraph", content: line.trim() }, ...others];
  if (first.type !== "paragraph" || others.length > 0 || !isByWords) return blocks;
  if (block.type === "button") return [{ ...block, label: first.content }];
  return isMarkedText(block) ? [{ ...block, content: first.content }] : blocks;
}

const become = (block: Block, sent: Block): Block =>
  sent.type === block.type ? withChanges(block, sent) : becomeKind(block, sent);

/** The kind and the words of the first line of a text that goes on below it; undefined for what is no such line. */
export function rewriteFirstLine(block: Written, line: string, naming: Naming): Written | undefined {
  const [first, ...others] = readFor(block, [line], naming);
  return first && others.length === 0 && isMarkedText(first) ? (become(block, first) as Written) : undefined;
}

/** Puts blocks in the place of one and keeps what is nested in it: inside the first, or behind them all. */
export function keepNested(block: Block, next: readonly Block[]): Block[] {
  const [first, ...others] = next;
  const children = dropEmptyPlaceholder(block.children);
  if (!first || first.type === block.type || children.length === 0) return [...next];
  if (!isNestingBlock(first)) return [...next, ...children];
  return [withChildren(first, [...(first.children ?? []), ...children], true), ...others];
}

/** What takes the place of blocks that are named as a whole. */
export function rewriteBlocks(blocks: readonly Block[], sent: readonly string[]): Block[] {
  const next = readBack(sent.join("\n"), blocks);
  const lost = new Map<string, Block>();
  walkBlocks(blocks, (block) => lost.set(block.id, block));
  walkBlocks(next, ({ id }) => lost.delete(id));
  for (const block of lost.values()) refuseUnlessText(block);
  return next;
}

/** What takes the place of a block when Markdown came for it. */
export function rewriteBlock(block: Block, sent: readonly string[], naming: Naming): Block[] {
  const blocks = readFor(block, sent, naming);
  const [first, ...others] = blocks;
  const inner = new Map<string, Block>();
  walkBlocks(block.children ?? [], (one) => inner.set(one.id, one));
  if (!first && sent.length > 0)
    throw new BuildError("That Markdown holds no text. Leave it empty to delete the line.");
  if (!first || blocks.includes(block)) return blocks;

  const { children = [] } = first;
  const behind = idsIn(others);
  // What is nested came as well, here or further down.
  const isAnew =
    naming.isWhole ||
    (children.length > 0 && children !== block.children) ||
    [...inner.keys()].some((id) => behind.has(id));
  const isOne = others.length === 0;
  const replace = () => {
    // What came holds the block itself, or one from inside it in its place.
    if (idsIn(blocks).has(block.id) || inner.has(first.id)) return blocks;
    const made = become(block, first);
    // Where one becomes several, none of them is the one that was.
    const next = isOne ? made : { ...made, id: first.id };
    return isAnew ? [withChildren(next, children), ...others] : keepNested(block, [next, ...others]);
  };
  const rewritten = replace();
  walkBlocks(rewritten, ({ id }) => inner.delete(id));
  for (const lost of inner.values()) refuseUnlessText(lost);
  const losesText = [...inner.values()].some((lost) => ownText(lost) !== "");
  if (losesText && !naming.isWhole) throw leavesOut(firstLine(block));
  return rewritten;
}
