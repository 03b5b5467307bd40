import { findPage } from "../../model/pageMap.ts";
import type { Block, Workspace } from "../../model/records.ts";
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

/** What an app reads under an id that it was given. */
export function readNotes(
  workspace: Workspace,
  givenId: string,
  addressOf: (pageId: string) => string,
): NotesText {
  const { pages, titles, find } = readableNotes(workspace);
  const id = readId(givenId);
  const textOf = (blocks?: Block[]) => printBlockMarkdown(blocks, titles).join("\n");
  const page = find(id);
  if (page) {
    const subpages = pages.filter(({ parentId }) => parentId === id).map((child) => child.id);
    return {
      id,
      title: page.title || "Untitled",
      text: textOf(page.blocks),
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
    text: textOf(row.blocks),
    metadata: { rowOf: database.id, onPage: found.page.id },
  };
}
