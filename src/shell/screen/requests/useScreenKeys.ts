import { useEffect, useEffectEvent } from "react";
import { desktop } from "../../../platform/shell.ts";
import { eventCombos } from "../../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import type { OpenScreen } from "../screenContext.ts";
import { stepUiScale } from "../uiScale.ts";

/** Answers false when there is nothing to do: the browser then has the key. */
type KeyAction = (screen: OpenScreen) => unknown;

const stepZoom =
  (step: -1 | 0 | 1): KeyAction =>
  ({ zoomRef }) =>
    (zoomRef.current ?? stepUiScale)(step);

/** What each shortcut of the workspace does, in the order in which they are tried. */
const keyActions: Record<string, KeyAction> = {
  zen: ({ actions }) => actions.toggleZen(),
  back: ({ actions }) => actions.moveInHistory(-1),
  forward: ({ actions }) => actions.moveInHistory(1),
  sidebar: ({ actions }) => actions.togglePanel(),
  theme: ({ actions }) => actions.cycleTheme(),
  zoomIn: stepZoom(1),
  zoomOut: stepZoom(-1),
  zoomReset: stepZoom(0),
  shortcuts: ({ actions }) => actions.toggleOverlay("shortcuts"),
  parentPage: ({ actions }) => actions.openParentPage(),
  dailyNote: ({ actions }) => actions.openDailyNote(),
  search: ({ actions }) => {
    actions.closeFind();
    actions.toggleOverlay("palette");
  },
  find: ({ actions }) => actions.openFind(),
  newTab: ({ actions }) => actions.newTab(),
  newWindow: ({ actions }) => {
    if (!desktop()?.window?.open) return false;
    actions.openWindow();
  },
  closeTab: ({ actions, memory }) => {
    if (memory.state.navigation.tabs.length > 1) return actions.closeTab();
    const close = desktop()?.window?.close;
    if (!close) return false;
    close();
  },
  newPage: ({ actions }) => void actions.createPage(),
  newFromTemplate: ({ actions }) => actions.openAddNew(),
  save: ({ actions }) => void actions.saveNow(),
  undo: ({ actions }) => actions.undo(),
  redo: ({ actions }) => actions.redo(),
};

/** What concerns no page, and would go to the browser otherwise. */
const workOverDialogs = new Set(["theme", "zoomIn", "zoomOut", "zoomReset", "save"]);

/**
 * Most keys pressed in a dialog are for the dialog, unless that is the page of a row. The palette gives way to whatever
 * they do, and the list of shortcuts closes by the key that opened it.
 */
function belongsToDialog(target: Element, { memory }: OpenScreen, shortcut?: string): boolean {
  const open = memory.state.overlay?.kind;
  const isInDialog = target.closest('[aria-modal="true"]:not(.row-peek)') !== null;
  const isFree = shortcut !== undefined && (workOverDialogs.has(shortcut) || shortcut === open);
  return isInDialog && open !== "palette" && !isFree;
}

/** The view of an add-on that a key opens. What is pressed inside an add-on's block is for that block. */
function addonViewOf(event: KeyboardEvent, { memory }: OpenScreen) {
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return undefined;
  const combinations = eventCombos(event).map((combination) => combination.toLowerCase());
  return memory.state.addonViews.find(({ keys }) => keys && combinations.includes(keys.toLowerCase()));
}

/** A field beside the page takes back its own typing; the page's text belongs to the workspace's history. */
const hasOwnHistory = (target: Element) =>
  target.closest("input, textarea") !== null && target.closest(".page-document") === null;

/** The keys and mouse buttons that drive the workspace from wherever the focus is. */
export function useScreenKeys(screen: OpenScreen): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const target = event.target instanceof Element ? event.target : document.body;
    if (event.defaultPrevented) return;
    const view = belongsToDialog(target, screen) ? undefined : addonViewOf(event, screen);
    if (view) {
      event.preventDefault();
      // In Zen nothing stands beside the words.
      if (!screen.memory.state.zen.isOn) screen.actions.toggleView(view.key);
      return;
    }
    const id = Object.keys(keyActions).find((shortcut) => matchesShortcut(event, shortcut));
    if (
      !id ||
      belongsToDialog(target, screen, id) ||
      ((id === "undo" || id === "redo") && hasOwnHistory(target))
    )
      return;
    if (keyActions[id]?.(screen) !== false) event.preventDefault();
  });
  const onMouseUp = useEffectEvent((event: MouseEvent) => {
    if (event.button !== 3 && event.button !== 4) return;
    event.preventDefault();
    screen.actions.moveInHistory(event.button === 3 ? -1 : 1);
  });
  useEffect(() => {
    const keys = (event: KeyboardEvent) => onKeyDown(event);
    const mouse = (event: MouseEvent) => onMouseUp(event);
    window.addEventListener("keydown", keys);
    window.addEventListener("mouseup", mouse);
    return () => {
      window.removeEventListener("keydown", keys);
      window.removeEventListener("mouseup", mouse);
    };
  }, []);
}
