import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { deepEqual } from "../../../model/merge/deepEqual.ts";
import type { Block, CodeBlock } from "../../../model/records.ts";
import type { PrintedLine } from "../../markdown/kinds/markdownKind.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { isTableSeparator } from "../../markdown/markdownTable.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet, walkBlocks } from "../toolRecords.ts";
import type { Place } from "./findBlockByLine.ts";
import {
  keepNested,
  type Naming,
  refuseUnlessText,
  rewriteBlock,
  rewriteBlocks,
  rewriteFirstLine,
} from "./rewriteBlock.ts";
import { areRowsOf, rewriteRows } from "./rewriteRows.ts";
import { rewriteCode, rewriteText } from "./rewriteText.ts";
import { indentOf, type LineSpan, linesOf, withoutNeighbours } from "./sentLines.ts";

/** What a call names on a printed page. */
interface Named extends Naming {
  block: Block;
  first: PrintedLine;
  /** Which lines of a text or code, or which rows; undefined where the block has none that stand for themselves. */
  span: LineSpan | undefined;
  /** How many of these the block has. */
  count: number;
  /** They are the first that the block prints, and the last, those of blocks inside it included. */
  isStart: boolean;
  isEnd: boolean;
  /** The line below the title row of a table is among them. */
  hasSeparator: boolean;
}

function nameLines(printed: readonly PrintedLine[], { block, from, to }: Place, find: string): Named {
  const first = printed[from] ?? { text: "", block };
  // Below the title row of a table stands a line that goes with it.
  const named = printed.slice(from, to);
  const hasSeparator = block.type === "table" && named.some(({ part }) => part === undefined);
  const last = hasSeparator ? named.findLast(({ part }) => part !== undefined) : named.at(-1);
  const own = printLines([block]);
  const start = printed.findIndex((line) => line.block === block);
  const [isStart, isEnd] = [from === start, to === start + own.length];
  return {
    block,
    first,
    span:
      first.part === undefined || last?.part === undefined || last.block !== block
        ? undefined
        : { from: first.part, to: last.part + 1 },
    count: own.filter((line) => line.block === block && line.part !== undefined).length,
    isStart,
    isEnd,
    hasSeparator,
    // A fence stands for the code behind it.
    isWhole: isStart && (isEnd || block.type === "code"),
    isByWords: first.words !== undefined && markdownLineText(find) === find.trim(),
  };
}

/** Lines such as "</callout>" hold nothing, and go only with their block. */
function refuseFrame({ block, first }: Named): never {
  const name = quoteSnippet(first.text.trim());
  throw new BuildError(
    block.type === "database"
      ? `${name} belongs to a database. Use update_rows for its rows and extend_database to add some.`
      : `${name} only frames what is around it. Name a line that holds text.`,
  );
}

function changeCode(block: CodeBlock, named: Named, sent: readonly string[]): Block[] {
  const { span, first } = named;
  if (span) {
    const next = rewriteCode(block, span, sent, first);
    return next ? [next] : [];
  }
  const [read, ...others] = parseBlockMarkdown(sent.join("\n"));
  if (read?.type !== "code" || others.length > 0) return rewriteBlock(block, sent, named);
  const language = read.language ?? block.language;
  // A fence alone only names the language.
  const content = sent.length > 1 ? read.content : block.content;
  return [{ ...block, content, ...(language !== undefined && { language }) }];
}

function changeBlock(named: Named, sent: readonly string[]): Block[] {
  const { block, span, count } = named;
  if (block.type === "code") return changeCode(block, named, sent);
  if (block.type === "table" && span) {
    const isHead = named.hasSeparator && !named.isWhole && isTableSeparator(sent[1] ?? "");
    const next = rewriteRows(block, span, isHead ? sent.toSpliced(1, 1) : sent);
    return next ? [next] : [];
  }
  const isAll = !span || span.to - span.from === count;
  if (sent.length === 0 && isAll) {
    walkBlocks(block.children ?? [], (inner) => refuseUnlessText(inner));
    return [];
  }
  if (span && count > 1 && isMarkedText(block)) {
    const next = rewriteText(block, span, sent, (text, line) => rewriteFirstLine(text, line, named));
    if (next) return keepNested(block, [next]);
    if (!isAll)
      throw new BuildError(
        `${quoteSnippet(named.first.text.trim())} is a line of a longer text. Give lines of text for it, or name all lines of the text.`,
      );
  }
  return rewriteBlock(block, sent, named);
}

/**
 * What takes the place of a block when Markdown comes for the lines of it that a call names. Empty Markdown deletes
 * them; the very block comes back when they say the same as before.
 */
export function replaceLines(
  printed: readonly PrintedLine[],
  place: Place,
  find: string,
  markdown: string,
): Block[] {
  const { block, others, from, to } = place;
  const named = nameLines(printed, place, find);
  const sent = withoutNeighbours(printed, place, linesOf(markdown));
  const old = printed.slice(from, to).map(({ text }) => text);
  // How deep a line of code stands is for the code to say.
  if (!(block.type === "code" && named.span) && isSameText(old, sent)) return [block, ...others];
  if (others.length > 0) {
    const depths = [block, ...others].map((one) =>
      indentOf(printed.find((line) => line.block === one)?.text ?? ""),
    );
    // Nothing tells to which list each of them would belong.
    if (sent.length > 0 && new Set(depths).size > 1)
      throw new BuildError(
        `${quoteSnippet(find.trim())} reaches from one list into another. Send as many lines as you name, or change the lines one by one.`,
      );
    return rewriteBlocks([block, ...others], sent);
  }
  if (!named.span && !named.isStart) refuseFrame(named);
  refuseUnlessText(block, find);
  const next = changeBlock(named, sent);
  return next.length === 1 && deepEqual(next[0], block) ? [block] : next;
}

/** A block with Markdown before or after the lines that a call names: beside it, or among its own lines. */
export function insertLines(
  printed: readonly PrintedLine[],
  place: Place,
  find: string,
  isBefore: boolean,
  markdown: string,
): Block[] {
  const { block, from, to } = place;
  const parsed = parseBlockMarkdown(markdown);
  if (parsed.length === 0) throw new BuildError("Give the Markdown to insert.");
  const beside = isBefore ? [...parsed, block] : [block, ...parsed];
  if (place.others.length > 0) return beside;
  const named = nameLines(printed, place, find);
  const sent = linesOf(markdown);
  const before = printed.slice(0, isBefore ? from : to);
  const at = before.filter((line) => line.block === block && line.part !== undefined).length;
  const span = { from: at, to: at };
  if (block.type === "table" && areRowsOf(block, sent)) return [rewriteRows(block, span, sent) ?? block];
  if (!named.span && !named.isStart && !(named.isEnd && !isBefore)) refuseFrame(named);
  if (named.span && at > 0 && at < named.count) {
    const next =
      block.type === "code"
        ? rewriteCode(block, span, sent, named.first)
        : isMarkedText(block) && rewriteText(block, span, sent, () => undefined);
    if (next) return [next];
  }
  return beside;
}
