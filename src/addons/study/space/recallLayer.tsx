import { createRoot } from "react-dom/client";
import type { AddonContext } from "../../api/addonApi.ts";
import { ReviewSession } from "../review/ReviewSession.tsx";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { FreeRecall } from "./FreeRecall.tsx";
import { RecallFrame } from "./RecallFrame.tsx";

let closeOpen: (() => void) | undefined;

/** Ends the recall that is on the screen, if there is one. */
export const closeRecallLayer = (): void => closeOpen?.();

/** Asks, over the whole window, for cards or for what somebody remembers of these pages. A later one replaces it. */
export function openRecallLayer(
  context: AddonContext,
  items: readonly ReviewItem[],
  pageIds: readonly string[],
): void {
  closeRecallLayer();
  const element = document.createElement("div");
  element.className = "study-recall";
  // Zen leaves the Escape key to it.
  element.dataset.ownsEscape = "";
  document.body.append(element);
  const root = createRoot(element);
  // Whoever signed out in another tab must not find their notes here.
  const lookAgain = () => {
    if (!context.workspace.get()) close();
  };
  document.addEventListener("visibilitychange", lookAgain);
  const close = () => {
    if (closeOpen !== close) return;
    closeOpen = undefined;
    document.removeEventListener("visibilitychange", lookAgain);
    root.unmount();
    element.remove();
  };
  closeOpen = close;
  root.render(
    <RecallFrame>
      {items.length > 0 ? (
        <ReviewSession context={context} initial={items} recall onDone={close} />
      ) : (
        <FreeRecall context={context} pageIds={pageIds} onDone={close} />
      )}
    </RecallFrame>,
  );
}
