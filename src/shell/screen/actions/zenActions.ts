import { findPage } from "../../../model/pageMap.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import { isPhoneLayout } from "../../../ui/phoneLayout.ts";
import { isPageShown } from "../places/shownPage.ts";
import type { Screen } from "../screenContext.ts";
import type { ZenState } from "../screenState.ts";
import { setFront } from "../tabs.ts";
import type { NavigationActions } from "./navigationActions.ts";

/** Zen itself, with the veil under which the screen changes. */
export const zenCode = lazyCode(() => import("../zen/OpenZen.tsx"));

const noTimer = { minutes: 0, start: 0 };

/** Asks for full screen; browsers allow it only in the very event of a key or a press. */
function askForFullscreen(): boolean {
  if (document.fullscreenElement || !document.fullscreenEnabled) return false;
  // Whoever refuses it writes in the window.
  document.documentElement.requestFullscreen().catch(() => {});
  return true;
}

/** Whether a row stands in place of the page that needs the notes password itself. */
const isRowHidden = () => document.querySelector(".row-peek.maximized > .empty-screen") !== null;

/** Going into Zen and out of it again. */
export function zenActions(screen: Screen, { selectPage }: NavigationActions) {
  const { memory, pages, selectedId, navigate, showToast } = screen;
  const change = (zen: Partial<ZenState>) => memory.set({ zen: { ...memory.state.zen, ...zen } });
  const canWrite = () => isPageShown(pages(), selectedId(), memory.state.notesUnlocked) && !isRowHidden();

  const setZen = (isOn: boolean, timer = noTimer) => {
    const { zen } = memory.state;
    if (isOn === zen.isOn) return;
    if (isOn && !canWrite()) return showToast("Open a page to enter Zen");
    const isEntering = isOn && askForFullscreen();
    change({ isOn, timer, ownsFullscreen: isOn ? isEntering : zen.ownsFullscreen });
    const isLeaving = !isOn && zen.ownsFullscreen && document.fullscreenElement !== null;
    const show = () => {
      if (isOn) navigate((navigation) => setFront(navigation, null));
      if (isPhoneLayout()) memory.set({ isPanelOpen: false });
      // By now somebody may have changed their mind.
      change({ isShown: memory.state.zen.isOn });
    };
    zenCode.fetch().then(
      ({ switchZen }) => switchZen(show, isEntering || isLeaving),
      () => {
        change({ isOn: false });
        if (isEntering) document.exitFullscreen().catch(() => {});
        showToast("This part could not be shown.", "error");
      },
    );
  };

  return {
    setZen: (isOn: boolean) => setZen(isOn),
    toggleZen: () => setZen(!memory.state.zen.isOn),
    /** Opens a page in Zen, with a focus timer of so many minutes if one is named. */
    enterZen: (pageId: string, { timer = 0 }: { timer?: number } = {}) => {
      if (!findPage(pages(), pageId)) return;
      const request = timer > 0 ? { minutes: timer, start: Date.now() } : noTimer;
      selectPage(pageId);
      if (memory.state.zen.isOn) change({ timer: request });
      else setZen(true, request);
    },
  };
}
