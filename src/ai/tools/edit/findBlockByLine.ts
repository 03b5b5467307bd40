import type { Block } from "../../../model/records.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { printBlockMarkdown } from "../../markdown/printBlockMarkdown.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet, sameName, walkBlocks } from "../toolRecords.ts";

type Test = (block: Block) => boolean;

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

const ofType =
  (type: Block["type"]): Test =>
  (block) =>
    block.type === type;

const buttonLabelled =
  (label: string): Test =>
  (block) =>
    block.type === "button" && sameName(block.label ?? "", label);

/** What a line names that is no text, the first form that fits. */
const forms: readonly [pattern: RegExp, test: (found: string) => Test][] = [
  [/^---$/, () => ofType("divider")],
  [/^<\/?columns>$/, () => ofType("columns")],
  [
    /^\[View "(.*)" of database/s,
    (name) => (block) => block.type === "view" && sameName(blockName(block) ?? "", name),
  ],
  [/database id ([\w-]+)/, (id) => (block) => block.type === "database" && block.id === id],
  [
    /^\[image\]\s*(.*)$/s,
    (caption) => (block) => block.type === "image" && (!caption || sameName(block.caption ?? "", caption)),
  ],
  [/^\[button: (.*)\]$/s, buttonLabelled],
  [/^<button(?:\s[^>]*)?>(.*)<\/button>$/s, buttonLabelled],
];

/** For a line of text the closest way to match: the first that finds anything decides. */
function textTests(line: string): Test[] {
  const text = markdownLineText(line);
  const plain = text.replace(/^\*\*(.*)\*\*$/s, "$1");
  if (!plain) return [];
  const wanted = plain.toLowerCase();
  const holds = (found: string | undefined) => found?.toLowerCase().includes(wanted) === true;
  return [
    (block) => [text, plain].includes(ownText(block) ?? ""),
    (block) => holds(ownText(block)),
    (block) => sameName(blockName(block) ?? "", plain),
    (block) => holds(blockName(block)),
  ];
}

function findBlocks(blocks: readonly Block[], line: string): Block[] {
  const all: Block[] = [];
  walkBlocks(blocks, (block) => all.push(block));
  for (const [pattern, test] of forms) {
    const found = pattern.exec(line);
    if (found) return all.filter(test(found[1] ?? ""));
  }
  for (const test of textTests(line)) {
    const found = all.filter(test);
    if (found.length > 0) return found;
  }
  return [];
}

/**
 * The one block that a line of a printed page names. Where several say the same, `occurrence` tells which is meant: 1
 * is the first on the page.
 */
export function findBlockByLine(blocks: readonly Block[], line: string, occurrence?: number): Block {
  const found = findBlocks(blocks, line.trim());
  const [first] = found;
  const quoted = quoteSnippet(line.trim());
  if (!first)
    throw new BuildError(`No block on this page matches ${quoted}. Fetch the page and copy a line exactly.`);
  if (occurrence !== undefined) {
    const block = found[occurrence - 1];
    if (block) return block;
    const count = `${found.length} ${found.length === 1 ? "block" : "blocks"}`;
    throw new BuildError(`Only ${count} match ${quoted}, so there is no occurrence ${occurrence}.`);
  }
  if (found.length > 1)
    throw new BuildError(
      `${found.length} blocks match ${quoted}. Give more of the line so only one matches, or occurrence (1 for the first on the page, 2 for the second…).`,
    );
  return first;
}
