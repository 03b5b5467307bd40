import { type AddonViewEntry, rememberedViews } from "../../addons/host/rememberedViews.ts";
import type { AgentRequest } from "../../ai/agent/agentRequest.ts";
import type { Workspace } from "../../model/records.ts";
import type { PendingPeek, RowPlace, ShownRow } from "../../pages/view/pageViewProps.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import type { NoticeProps } from "../../ui/Notice.tsx";
import { isPhoneLayout } from "../../ui/phoneLayout.ts";
import { followWorkspace, type Navigation, placeOnScreen, startNavigation } from "./tabs.ts";

/** What lies over the workspace; one thing at a time. */
export type Overlay =
  | { kind: "palette" }
  | { kind: "shortcuts" }
  /** Starts a new page, or fills the one named. */
  | { kind: "add-new"; applyTo?: string }
  /** Gives the page to others: to some people, or to everybody. */
  | { kind: "share" | "publish"; pageId: string }
  /** Of the selected page, or of a row on it. */
  | { kind: "history"; row?: RowPlace }
  | { kind: "move-page"; pageId: string; to?: string }
  | { kind: "notion-import" }
  | { kind: "move-database"; blockId: string; fromPageId: string; toPageId?: string }
  | { kind: "notes-password"; mode: "setup" | "unlock"; lockPageId?: string };

const overlaysOfNoPage: ReadonlySet<Overlay["kind"]> = new Set(["palette", "shortcuts", "notion-import"]);

/** Writing with nothing around the page. */
export interface ZenState {
  isOn: boolean;
  /** Follows a moment later, when a veil hides the change. */
  isShown: boolean;
  /** Full screen came with Zen and goes with it. */
  ownsFullscreen: boolean;
  /** The focus timer that somebody asked for, and when. */
  timer: { minutes: number; start: number };
}

export interface ScreenState {
  navigation: Navigation;
  /** Somebody chose the selected page: nothing that a new workspace begins with stands in its place. */
  isPageChosen: boolean;
  overlay: Overlay | null;
  find: {
    isOpen: boolean;
    query: string;
    /** Grows whenever the field is to take the focus. */
    focusCount: number;
  };
  isPanelOpen: boolean;
  /** Pages behind the notes password are shown. */
  notesUnlocked: boolean;
  pendingPeek: PendingPeek | null;
  /** The row that is open on the selected page. */
  shownRow: ShownRow | null;
  zen: ZenState;
  /** The agent beside the page, and what was asked of it last from elsewhere. */
  agent: { isOpen: boolean; request?: AgentRequest };
  /** What the add-ons that are on bring to the rail, the palette and the keys. */
  addonViews: readonly AddonViewEntry[];
  toast: Pick<NoticeProps, "message" | "kind" | "action"> | null;
}

/**
 * What the workspace screen remembers besides the workspace. It lives and ends with the screen, and is
 * always read as it is now: keys, timers and links arrive long after they were set up.
 */
export class ScreenMemory {
  #state: ScreenState;
  readonly #listeners = new Set<() => void>();

  constructor(pageId: string, isPanelOpen: boolean) {
    this.#state = {
      navigation: startNavigation(pageId),
      isPageChosen: false,
      overlay: null,
      find: { isOpen: false, query: "", focusCount: 0 },
      isPanelOpen,
      notesUnlocked: false,
      pendingPeek: null,
      shownRow: null,
      zen: { isOn: false, isShown: false, ownsFullscreen: false, timer: { minutes: 0, start: 0 } },
      agent: { isOpen: false },
      addonViews: rememberedViews(),
      toast: null,
    };
  }

  get state(): ScreenState {
    return this.#state;
  }

  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  set(change: Partial<ScreenState>): void {
    const next = { ...this.#state, ...change };
    const isSame = (Object.keys(change) as (keyof ScreenState)[]).every(
      (key) => next[key] === this.#state[key],
    );
    if (isSame) return;
    this.#state = next;
    for (const listener of [...this.#listeners]) listener();
  }

  /** Goes where people asked to go. What lies over that goes, on a phone the panel with the pages, too. */
  navigate(change: (navigation: Navigation) => Navigation): void {
    const { navigation: before, overlay, isPanelOpen } = this.#state;
    const navigation = change(before);
    this.set({
      navigation,
      overlay: this.#isOnScreen(navigation) ? overlay : null,
      isPanelOpen: isPanelOpen && !isPhoneLayout(),
    });
  }

  /** Leaves pages that others deleted. People are left at what they do, unless it was about such a page. */
  follow(workspace: Workspace): void {
    const { navigation: before, overlay } = this.#state;
    const navigation = followWorkspace(before, workspace);
    const isKept = this.#isOnScreen(navigation) || (overlay !== null && overlaysOfNoPage.has(overlay.kind));
    this.set({ navigation, overlay: isKept ? overlay : null });
  }

  #isOnScreen(navigation: Navigation): boolean {
    return placeOnScreen(navigation) === placeOnScreen(this.#state.navigation);
  }
}
