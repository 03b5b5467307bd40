import type { Page, Workspace } from "../../../model/records.ts";
import type { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import type { Screen } from "../screenContext.ts";
import { describeDeletion } from "./describeDeletion.ts";
import { titleOf } from "./titleOf.ts";

/** Where edits are undone: the workspace, or a page of another one. */
interface UndoPlace extends Pick<Screen, "memory" | "showToast"> {
  store: Pick<WorkspaceStore, "latestEdit" | "startUndoStep" | "subscribe" | "undo">;
}

/** Says what was just done, and offers to take it back as long as undo would take back just that. */
export function offerUndo({ store, memory, showToast }: UndoPlace, message: string): void {
  const edit = store.latestEdit;
  // What is written right after it is not taken back with it.
  store.startUndoStep();
  showToast(message, "success", { label: "Undo", run: () => store.undo() });
  const { toast } = memory.state;
  const end = store.subscribe(() => {
    const isShown = memory.state.toast === toast;
    if (isShown && store.latestEdit === edit) return;
    end();
    if (isShown) memory.set({ toast: null });
  });
}

/** Tells of what an edit took away: sub-pages that went to the trash with it, or parts of databases. */
export function tellOfLoss(
  place: UndoPlace,
  before: Workspace,
  after: Workspace,
  trashed: readonly Page[],
): void {
  const message =
    trashed.length > 1
      ? `Moved ${trashed.length} pages to Trash`
      : trashed[0]
        ? `Moved “${titleOf(trashed[0])}” to Trash`
        : describeDeletion(before, after);
  if (message) offerUndo(place, message);
}
