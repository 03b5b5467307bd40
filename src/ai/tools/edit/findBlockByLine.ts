import type { Block } from "../../../model/records.ts";
import type { PageTitles, PrintedLine } from "../../markdown/kinds/markdownKind.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { printBlockMarkdown, printLines } from "../../markdown/printBlockMarkdown.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet, sameName } from "../toolRecords.ts";

/** What a block says itself; undefined for what holds no text. */
export function ownText(block: Block): string | undefined {
  if (block.type === "table") return printBlockMarkdown([block], new Map()).join("\n");
  return "content" in block && typeof block.content === "string" ? block.content.trim() : undefined;
}

/** What somebody called a database or view. */
export function blockName(block: Block): string | undefined {
  if (block.type === "database") return block.title;
  return block.type === "view" ? (block.layout?.name ?? "") : undefined;
}

/** What lines say that are written from memory and name no text, the first form that fits. */
const forms: readonly [pattern: RegExp, test: (block: Block, found: string) => boolean][] = [
  [
    /^\[View "(.*)" of database/s,
    (block, name) => block.type === "view" && sameName(blockName(block) ?? "", name),
  ],
  [/database id ([\w-]+)/, (block, id) => block.type === "database" && block.id === id],
  [
    /^\[image\]\s*(.*)$/s,
    (block, caption) => block.type === "image" && (!caption || sameName(block.caption ?? "", caption)),
  ],
  [
    /^(?:\[button: |<button(?:\s[^>]*)?>)(.*)(?:\]|<\/button>)$/s,
    (block, label) => block.type === "button" && sameName(block.label ?? "", label),
  ],
];

function fitsForm(block: Block, line: string): boolean {
  const form = forms.find(([pattern]) => pattern.test(line));
  return form?.[1](block, form[0].exec(line)?.[1] ?? "") === true;
}

/** A line as somebody named it. */
class NamedLine {
  readonly line: string;
  /** Without its marker, and without the marks of a bold title. */
  readonly text: string;
  readonly plain: string;

  constructor(line: string) {
    this.line = line.trim();
    this.text = markdownLineText(line);
    this.plain = this.text.replace(/^\*\*(.*)\*\*$/s, "$1");
  }

  isIn(text: string): boolean {
    return this.plain ? text.toLowerCase().includes(this.plain.toLowerCase()) : !text.trim();
  }
}

type Test = (printed: PrintedLine, named: NamedLine) => boolean;

/** The ways to name a line, the closest first: the first that finds any decides. */
const tests: readonly { test: Test; isForFirstLines?: true }[] = [
  { test: ({ text }, { line }) => isSameText([text], [line]) },
  { test: ({ block }, { line }) => fitsForm(block, line), isForFirstLines: true },
  { test: ({ words }, { text, plain }) => words !== undefined && [text, plain].includes(words.trim()) },
  {
    test: (printed, { line, text }) =>
      printed.words !== undefined && line !== text && printed.text.toLowerCase().includes(line.toLowerCase()),
  },
  { test: ({ words }, named) => words !== undefined && named.isIn(words) },
  { test: ({ block }, { plain }) => sameName(blockName(block) ?? "", plain), isForFirstLines: true },
  { test: ({ text }, named) => named.isIn(text), isForFirstLines: true },
];

/** The printed lines that a call means: lines of one block, or all that some blocks print. */
export interface Place {
  block: Block;
  /** The blocks behind it that are named as well. */
  others: readonly Block[];
  from: number;
  to: number;
}

/** The blocks that print these lines and no others. */
function blocksOf(printed: readonly PrintedLine[], from: number, to: number): Block[] | undefined {
  const blocks: Block[] = [];
  let at = from;
  for (let block = printed[at]?.block; block && at < to; block = printed[at]?.block) {
    if (printed.findIndex((line) => line.block === block) !== at) return undefined;
    blocks.push(block);
    at += printLines([block]).length;
  }
  return at === to ? blocks : undefined;
}

function placeOf(printed: readonly PrintedLine[], from: number, count: number): Place[] {
  const block = printed[from]?.block;
  if (!block) return [];
  const to = from + count;
  const lines = printed.slice(from, to);
  // Below the title row of a table stands a line that goes with it.
  const isPart = (line: PrintedLine) => line.part !== undefined || block.type === "table";
  const areParts =
    lines[0]?.part !== undefined && lines.every((line) => line.block === block && isPart(line));
  if (count === 1 || areParts) return [{ block, others: [], from, to }];
  const [first, ...others] = blocksOf(printed, from, to) ?? [];
  return first ? [{ block: first, others, from, to }] : [];
}

const namedLines = (text: string) => text.trim().split(/\r\n?|\n/);

function findPlaces(printed: readonly PrintedLine[], text: string): Place[] {
  const named = namedLines(text).map((line) => new NamedLine(line));
  if (!text.trim()) return [];
  const seen = new Set<Block>();
  const isFirst = printed.map(({ block }) => !seen.has(block) && seen.add(block) !== undefined);
  // A line without any text of its own, such as an end tag, is only found as it is printed.
  for (const { test, isForFirstLines } of named[0]?.plain ? tests : tests.slice(0, 1)) {
    const fitting = [...printed.keys()].filter((from) => {
      const isLeftOut = isForFirstLines && (named.length > 1 || !isFirst[from]);
      const fits = (one: NamedLine, at: number) => {
        const other = printed[from + at];
        return other !== undefined && test(other, one);
      };
      return !isLeftOut && named.every(fits);
    });
    // What is only alike elsewhere is not meant, even if these lines can't be named together.
    if (fitting.length > 0) return fitting.flatMap((from) => placeOf(printed, from, named.length));
  }
  return [];
}

function choose<Found>(found: readonly Found[], line: string, occurrence?: number): Found {
  const [first] = found;
  const quoted = quoteSnippet(line.trim());
  if (!first)
    throw new BuildError(`No block on this page matches ${quoted}. Fetch the page and copy a line exactly.`);
  if (occurrence !== undefined) {
    const chosen = found[occurrence - 1];
    if (chosen) return chosen;
    const count = `${found.length} ${found.length === 1 ? "block" : "blocks"}`;
    throw new BuildError(`Only ${count} match ${quoted}, so there is no occurrence ${occurrence}.`);
  }
  if (found.length > 1)
    throw new BuildError(
      `${found.length} blocks match ${quoted}. Give more of the line so only one matches, or occurrence (1 for the first on the page, 2 for the second…).`,
    );
  return first;
}

/**
 * What a line of a printed page names, or a part of one, or several lines of a text. Where several say the same,
 * `occurrence` tells which is meant: 1 is the first on the page.
 */
export function findLines(printed: readonly PrintedLine[], line: string, occurrence?: number): Place {
  const found = findPlaces(printed, line);
  const lines = namedLines(line);
  const isAt = (at: number) => lines.every((one, index) => printed[at + index]?.text.trim() === one.trim());
  if (found.length === 0 && lines.length > 1 && printed.some((_line, at) => isAt(at)))
    throw new BuildError(
      `${quoteSnippet(line.trim())} names only parts of several blocks. Name all of their lines, or change the lines one by one.`,
    );
  return choose(found, line, occurrence);
}

/** The same for whoever needs the block alone. */
export function findBlockByLine(
  blocks: readonly Block[],
  line: string,
  occurrence?: number,
  titles?: PageTitles,
): Block {
  const found = findPlaces(printLines(blocks, titles), line).map(({ block }) => block);
  return choose([...new Set(found)], line, occurrence);
}
