import type { ReactNode } from "react";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import { DatabaseActionsContext, DatabaseIndexContext } from "../../../seams/workspaceContexts.ts";
import { useSettledWorkspace } from "../../../store/workspace/useSettledWorkspace.ts";
import { useScreen } from "../screenContext.ts";

/** Lets whatever stands on the page find every database of the workspace and change it. */
export function OpenDatabases({ children }: { children: ReactNode }) {
  const { actions } = useScreen();
  const { pages } = useSettledWorkspace();
  const { updateDatabase, updateDatabases, openRow, moveDatabase } = actions;
  return (
    <DatabaseIndexContext value={indexDatabases(pages)}>
      <DatabaseActionsContext value={{ updateDatabase, updateDatabases, openRow, moveDatabase }}>
        {children}
      </DatabaseActionsContext>
    </DatabaseIndexContext>
  );
}
