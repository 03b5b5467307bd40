/*
 * Saves the workspace, steps through undo and redo, and changes settings, panels, find and
 * overlays. Workspace data is changed through store.update, while what is merely open on screen
 * lives in memory. Undo and redo share travel, which takes the step in the history that is in use,
 * compares the pages before and after, and names a page in the toast when the step changed
 * something out of sight.
 */
import { travelWithCaret } from "../../../editor/list/undoCaret.ts";
import { Refusal } from "../../../model/changeGate.ts";
import { changedPageIds, findPage, type PageMap } from "../../../model/pageMap.ts";
import type { PageFont, ThemeChoice, WorkspaceSettings } from "../../../model/records.ts";
import type { EditHistory, Way } from "../../../store/workspace/undoHistory.ts";
import type { Screen } from "../screenContext.ts";
import { placeOnScreen } from "../tabs.ts";
import type { NavigationActions } from "./navigationActions.ts";
import { titleOf } from "./titleOf.ts";

const themes: readonly ThemeChoice[] = ["system", "light", "dark"];

/**
 * Keyed by what store.saveNow answers: “pending” gives a success toast, since the work is kept on
 * the device.
 */
const saveMessages = {
  saved: ["Saved", "success"],
  pending: ["Saved on this device. It will sync when the connection is back.", "success"],
  failed: ["Could not save. Ruvel will keep trying.", "error"],
} as const;

/** Saving, undo and the settings of the workspace. */
export function workspaceActions(
  { store, memory, historyRef, selectedId, workspace, showToast }: Screen,
  { selectPage }: NavigationActions,
) {
  // Spreads the settings of the current workspace first, so a change of the theme alone leaves the
  // font as it was.
  const changeSettings = (change: Partial<WorkspaceSettings>) =>
    store.update((current) => ({ ...current, settings: { ...current.settings, ...change } }));
  const ownHistory: EditHistory = {
    blocks: () => workspace().pages[selectedId()]?.blocks ?? [],
    undo: store.undo,
    redo: store.redo,
  };
  /** Where a step changed a page that is not on screen: it would be a change behind one's back. */
  const pageElsewhere = (before: PageMap) => {
    // Works only after the step, with the pages from before it. If the shown page is among the
    // changed ones, nothing is returned, however many others changed too; ids whose page cannot be
    // found are passed over.
    const place = placeOnScreen(memory.state.navigation);
    const ids = changedPageIds(before, workspace().pages);
    const isShown = place.kind === "page" && ids.includes(place.pageId);
    return isShown ? undefined : ids.map((id) => findPage(workspace().pages, id)).find(Boolean);
  };
  const travel = (way: Way) => {
    const history = historyRef.current ?? ownHistory;
    const before = workspace().pages;
    const result = travelWithCaret(history.blocks, history[way]);
    // A Refusal is an object and therefore truthy, so without this test a refused step would be
    // announced as done.
    if (result instanceof Refusal) return showToast(result.message, "error");
    const isBack = way === "undo";
    if (!result) return showToast(isBack ? "Nothing left to undo" : "Nothing to redo");
    const page = pageElsewhere(before);
    if (!page) return showToast(isBack ? "Undone" : "Redone");
    const title = titleOf(page);
    showToast(isBack ? `Undone in “${title}”` : `Redone in “${title}”`, "success", {
      label: "Open",
      run: () => selectPage(page.id),
    });
  };

  return {
    saveNow: async () => {
      const [message, kind] = saveMessages[await store.saveNow()];
      showToast(message, kind);
    },
    undo: () => travel("undo"),
    redo: () => travel("redo"),

    setTheme: (theme: ThemeChoice) => changeSettings({ theme }),
    cycleTheme: () => {
      // An unset theme counts as “system”, at 0, so the next is “light”; from “dark”, at 2, (2 +
      // 1) % 3 is 0 and leads back to “system”.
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
      // The count goes up even when find is already open, so each call changes the state and the
      // focus can be asked for again.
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
