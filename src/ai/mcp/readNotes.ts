import { findPage } from "../../model/pageMap.ts";
import type { Block, Workspace } from "../../model/records.ts";
import type { PageTitles } from "../markdown/kinds/markdownKind.ts";
import { printBlockMarkdown } from "../markdown/printBlockMarkdown.ts";
import { findRowPage } from "../tools/build/findRowPage.ts";
import { NothingThere } from "../tools/tool.ts";
import { readableNotes } from "./readableNotes.ts";
import { readId, refusals } from "./toolCalls.ts";

/** A page, or the page of a database row, as Markdown. */
export interface NotesText {
  id: string;
  title: string;
  text: string;
  /** The page of a row has none. */
  url?: string;
  metadata: { parentId: string | null; subpages: string[] } | { rowOf: string; onPage: string };
}

/** What a line takes beside its letters while blocks are printed. */
const lineWeight = 500;

/** About how much memory the printed blocks take, without printing them. */
function printedWeight(blocks: readonly Block[]): number {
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

/** What an app reads under an id that it was given. */
export function* readInSteps(
  workspace: Workspace,
  givenId: string,
  addressOf: (pageId: string) => string,
  hold?: (bytes: number) => void,
): Generator<undefined, NotesText> {
  const { pages, titles, find } = readableNotes(workspace);
  yield;
  const id = readId(givenId);
  const page = find(id);
  if (page) {
    const subpages = pages.filter(({ parentId }) => parentId === id).map((child) => child.id);
    return {
      id,
      title: page.title || "Untitled",
      text: yield* printInSteps(page.blocks, titles, hold),
      url: addressOf(id),
      metadata: { parentId: page.parentId, subpages },
    };
  }
  const found = findPage(workspace.pages, id) ? null : findRowPage(workspace, id);
  if (!found || found.row.passwordLocked) throw new NothingThere(refusals.noPage);
  const { row, title, database } = found;
  return {
    id,
    title,
    text: yield* printInSteps(row.blocks, titles, hold),
    metadata: { rowOf: database.id, onPage: found.page.id },
  };
}

/** The same in one go, where nobody else waits. */
export function readNotes(...given: Parameters<typeof readInSteps>): NotesText {
  const steps = readInSteps(...given);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
