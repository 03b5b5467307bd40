import { readableNotes } from "../../src/ai/mcp/readableNotes.ts";
import { searchPages, searchText } from "../../src/ai/mcp/searchPages.ts";
import type { Page, Workspace } from "../../src/model/records.ts";
import { inTurns } from "../frame/turns.ts";

/** Searches the pages for a text. Those that were not printed before are printed while others have their turns. */
export async function searchInTurns(workspace: Workspace, query: string): Promise<Page[]> {
  if (query.trim()) {
    const { pages, titles } = readableNotes(workspace);
    const print = function* () {
      for (const page of pages) {
        searchText(page, titles);
        yield;
      }
    };
    await inTurns(print());
  }
  return searchPages(workspace, query);
}
