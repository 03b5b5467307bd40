import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";

/** Whether a page can be seen: it is there, and not hidden behind the notes password. */
export function isPageShown(pages: PageMap, pageId: string, notesUnlocked: boolean): boolean {
  const page = findPage(pages, pageId);
  return page !== undefined && (notesUnlocked || !isPasswordLocked(pages, page));
}
