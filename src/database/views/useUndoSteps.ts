import { use } from "react";
import { StartUndoStepContext } from "../../seams/workspaceContexts.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";

/**
 * Makes whatever an action changes one step of undo. Otherwise edits of values that come in haste join one
 * step, as letters do: two cells would be undone together.
 */
export function useUndoSteps(): (act: () => void) => void {
  const store = use(WorkspaceStoreContext);
  const startStep = use(StartUndoStepContext) ?? store?.startUndoStep;
  return (act) => {
    startStep?.();
    act();
    startStep?.();
  };
}
