import { useSyncExternalStore } from "react";
import type { Workspace } from "../../model/records.ts";
import { useOpenStore } from "./useWorkspace.ts";

/**
 * The open workspace for panels that show many pages: every change at once except for the words in the
 * pages, which follow when the writing pauses. A letter then draws the page it stands in and nothing else.
 */
export function useSettledWorkspace(): Workspace {
  const store = useOpenStore();
  return useSyncExternalStore(store.subscribe, () => {
    if (!store.settled) throw new Error("No workspace is open yet");
    return store.settled;
  });
}
