import { travelWithCaret } from "../../../editor/list/undoCaret.ts";
import type { PageFont, ThemeChoice, WorkspaceSettings } from "../../../model/records.ts";
import type { EditHistory } from "../../../store/workspace/undoHistory.ts";
import type { Screen } from "../screenContext.ts";

const themes: readonly ThemeChoice[] = ["system", "light", "dark"];

const saveMessages = {
  saved: ["Saved", "success"],
  pending: ["Saved on this device. It will sync when the connection is back.", "success"],
  failed: ["Could not save. Ruvel will keep trying.", "error"],
} as const;

/** Saving, undo and the settings of the workspace. */
export function workspaceActions({ store, memory, historyRef, selectedId, workspace, showToast }: Screen) {
  const changeSettings = (change: Partial<WorkspaceSettings>) =>
    store.update((current) => ({ ...current, settings: { ...current.settings, ...change } }));
  const ownHistory: EditHistory = {
    blocks: () => workspace().pages[selectedId()]?.blocks ?? [],
    undo: store.undo,
    redo: store.redo,
  };
  const travel = (way: "undo" | "redo", done: string, nothing: string) => {
    const history = historyRef.current ?? ownHistory;
    const locked = history === ownHistory ? store.lockedStep(way) : null;
    if (locked !== null) {
      showToast(`“${locked || "Untitled"}” is locked. Unlock it first.`, "error");
    } else showToast(travelWithCaret(history.blocks, history[way]) ? done : nothing);
  };

  return {
    saveNow: async () => {
      const [message, kind] = saveMessages[await store.saveNow()];
      showToast(message, kind);
    },
    undo: () => travel("undo", "Undone", "Nothing left to undo"),
    redo: () => travel("redo", "Redone", "Nothing to redo"),

    setTheme: (theme: ThemeChoice) => changeSettings({ theme }),
    cycleTheme: () => {
      const at = themes.indexOf(workspace().settings.theme ?? "system");
      changeSettings({ theme: themes[(at + 1) % themes.length] });
    },
    setPageFont: (pageFont: PageFont) => changeSettings({ pageFont }),
    toggleSaveStatus: () => changeSettings({ showSaveStatus: !workspace().settings.showSaveStatus }),
    renameWorkspace: (name: string) => store.update((current) => ({ ...current, name })),

    togglePanel: () => memory.set({ isPanelOpen: !memory.state.isPanelOpen }),
    closePanel: () => memory.set({ isPanelOpen: false }),
    openFind: () => {
      const { find } = memory.state;
      memory.set({ overlay: null, find: { ...find, isOpen: true, focusCount: find.focusCount + 1 } });
    },
    closeFind: () => memory.set({ find: { ...memory.state.find, isOpen: false } }),
    setFindQuery: (query: string) => memory.set({ find: { ...memory.state.find, query } }),
    toggleOverlay: (kind: "palette" | "shortcuts") =>
      memory.set({ overlay: memory.state.overlay?.kind === kind ? null : { kind } }),
    openAddNew: (applyTo?: string) => memory.set({ overlay: { kind: "add-new", applyTo } }),
    closeOverlay: () => memory.set({ overlay: null }),
  };
}
