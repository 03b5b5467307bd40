import type { Workspace } from "../../model/records.ts";
import { useSettled } from "./useWorkspace.ts";

/**
 * The open workspace for panels that show many pages: every change at once except for the words in the
 * pages, which follow when the writing pauses. A letter then draws the page it stands in and nothing else.
 */
export const useSettledWorkspace = (): Workspace => useSettled((workspace) => workspace);
