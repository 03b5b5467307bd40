import { createContext, type RefObject, use, useSyncExternalStore } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import type { EditHistory } from "../../store/workspace/undoHistory.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { ScreenActions } from "./actions/screenActions.ts";
import type { ScreenMemory, ScreenState } from "./screenState.ts";
import { type Navigation, placeOnScreen, selectedPageId } from "./tabs.ts";

/** What every action of the screen works on. */
export interface Screen {
  store: WorkspaceStore;
  memory: ScreenMemory;
  /** Goes elsewhere, and never to a page that is gone. */
  navigate(change: (navigation: Navigation) => Navigation): void;
  /** The selected page, also while a view stands in front of it; empty when there is none. */
  selectedId(): string;
  /** The newest workspace; actions run only while one is open. */
  workspace(): Workspace;
  pages(): PageMap;
  showToast(message: string, kind?: "success" | "error", action?: { label: string; run(): void }): void;
  /** What the zoom keys do while something else than the interface shall grow. */
  zoomRef: RefObject<((step: -1 | 0 | 1) => void) | null>;
  /** What undo and redo step through while a page of another workspace is open. */
  historyRef: RefObject<EditHistory | null>;
  /** True, with a word on why, when the person may only look. */
  guardReadOnly(): boolean;
}

export interface OpenScreen extends Screen {
  /** Begins to follow the loaded workspace; the answer ends that. */
  start(): () => void;
  actions: ScreenActions;
}

export const ScreenContext = createContext<OpenScreen | null>(null);

export function useScreen(): OpenScreen {
  const screen = use(ScreenContext);
  if (!screen) throw new Error("No workspace screen is open here");
  return screen;
}

/** A part of the screen's state; the component follows only that part. */
export function useScreenState<Selected>(select: (state: ScreenState) => Selected): Selected {
  const { memory } = useScreen();
  return useSyncExternalStore(memory.subscribe, () => select(memory.state));
}

/** What the person looks at. */
export const usePlace = () => useScreenState(({ navigation }) => placeOnScreen(navigation));
/** The selected page of the open workspace, also while a view stands in front of it; empty when there is none. */
export const useSelectedPageId = () => useScreenState(({ navigation }) => selectedPageId(navigation));
