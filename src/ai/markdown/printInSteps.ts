import type { Block } from "../../model/records.ts";
import type { PageTitles } from "./kinds/markdownKind.ts";
import { printBlockMarkdown } from "./printBlockMarkdown.ts";

/** What a line takes beside its letters while blocks are printed. */
const lineWeight = 500;

/** About how much memory the printed blocks take, without printing them. */
export function printedWeight(blocks: readonly Block[] | undefined): number {
  let weight = 0;
  const waiting: unknown[] = [blocks];
  while (waiting.length > 0) {
    const next = waiting.pop();
    if (typeof next === "string") {
      weight += next.length;
      for (let at = next.indexOf("\n"); at >= 0; at = next.indexOf("\n", at + 1)) weight += lineWeight;
    } else if (typeof next === "object" && next !== null) {
      for (const name in next) waiting.push((next as Record<string, unknown>)[name]);
    }
  }
  return weight;
}

/**
 * Prints block by block, so that a server can let others have their turns meanwhile. `hold` is told before how much
 * memory that takes. It can throw.
 */
export function* printInSteps(
  blocks: readonly Block[] | undefined,
  titles: PageTitles,
  hold?: (bytes: number) => void,
): Generator<undefined, string> {
  if (!Array.isArray(blocks)) return "";
  hold?.(printedWeight(blocks));
  const texts: string[] = [];
  for (const block of blocks) {
    yield;
    const lines = printBlockMarkdown([block], titles);
    if (lines.length > 0) texts.push(lines.join("\n"));
  }
  return texts.join("\n");
}
