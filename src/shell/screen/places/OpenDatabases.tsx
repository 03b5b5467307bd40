import type { ReactNode } from "react";
import { hideLockedRows, indexDatabases } from "../../../model/databaseIndex.ts";
import {
  DatabaseActionsContext,
  DatabaseIndexContext,
  UnlockNotesContext,
} from "../../../seams/workspaceContexts.ts";
import { useSettledWorkspace } from "../../../store/workspace/useSettledWorkspace.ts";
import { useScreen, useScreenState } from "../screenContext.ts";
import { usePasswordLock } from "../usePasswordLock.ts";

/** Lets whatever stands on the page find every database of the workspace and change it. */
export function OpenDatabases({ children }: { children: ReactNode }) {
  const { actions } = useScreen();
  const { pages } = useSettledWorkspace();
  const { unlock } = usePasswordLock();
  const notesUnlocked = useScreenState((state) => state.notesUnlocked);
  const { updateDatabase, updateDatabases, openRow, moveDatabase } = actions;
  const databases = indexDatabases(pages);
  return (
    <DatabaseIndexContext value={notesUnlocked ? databases : hideLockedRows(databases)}>
      <DatabaseActionsContext value={{ updateDatabase, updateDatabases, openRow, moveDatabase }}>
        <UnlockNotesContext value={notesUnlocked ? null : unlock}>{children}</UnlockNotesContext>
      </DatabaseActionsContext>
    </DatabaseIndexContext>
  );
}
