import { useEffect } from "react";
import { flushSync } from "react-dom";
import { switchLayout } from "../../../pages/zen/switchLayout.ts";
import { ZenMode } from "../../../pages/zen/ZenMode.tsx";
import { runWithZenVeil } from "../../../pages/zen/zenVeil.ts";
import { useSettled } from "../../../store/workspace/useWorkspace.ts";
import { isPageShown } from "../places/shownPage.ts";
import { usePlace, useScreen, useScreenState } from "../screenContext.ts";
import "./openZen.css";

/** Shows Zen or takes it away, under a veil and with the same words on the screen before and after. */
export const switchZen = (show: () => void, waitForFullscreen: boolean): Promise<void> =>
  runWithZenVeil(() => switchLayout(() => flushSync(show)), waitForFullscreen);

/** Zen over the selected page. It ends where there is no page to write on. */
export function OpenZen() {
  const { actions, zoomRef } = useScreen();
  const { ownsFullscreen, timer } = useScreenState((state) => state.zen);
  const notesUnlocked = useScreenState((state) => state.notesUnlocked);
  const place = usePlace();
  const pageId = place.kind === "page" ? place.pageId : "";
  const isShown = useSettled(({ pages }) => isPageShown(pages, pageId, notesUnlocked));
  useEffect(() => {
    if (!isShown) actions.setZen(false);
  }, [isShown, actions]);
  if (!isShown) return null;
  return (
    <ZenMode
      pageId={pageId}
      ownsFullscreen={ownsFullscreen}
      timer={timer}
      zoomRef={zoomRef}
      onLeave={() => actions.setZen(false)}
      onNavigate={actions.selectPage}
    />
  );
}
