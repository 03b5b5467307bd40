import { findPage } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import { printInSteps } from "../markdown/printInSteps.ts";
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
