import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Page } from "../../../model/records.ts";
import type { ModuleNotes } from "./moduleNotes.ts";

/** Whether the notes password keeps a page from being read now. */
export const isPageHidden = ({ notesUnlocked, workspace }: ModuleNotes, page: Page): boolean =>
  !notesUnlocked && isPasswordLocked(workspace.pages, page);
