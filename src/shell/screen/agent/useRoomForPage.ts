import { useEffect } from "react";
import { usePhoneLayout } from "../../../ui/phoneLayout.ts";
import { useScreen } from "../screenContext.ts";

/** A page between both panels would be a strip of single words in a narrower window. Printing moves neither. */
const widthForBoth = "print, (min-width: 1000px)";

/**
 * On a tablet either the pages or the agent stand beside the page: what was opened last stays. The pages come back
 * when the agent that took their place goes.
 */
export function useRoomForPage(): void {
  const { memory } = useScreen();
  const isPhone = usePhoneLayout();
  useEffect(() => {
    if (isPhone) return undefined;
    const query = window.matchMedia(widthForBoth);
    let wasAgentOpen = false;
    let hasTakenPlace = false;
    const makeRoom = () => {
      const { agent, isPanelOpen } = memory.state;
      const areBothOpen = agent.isOpen && isPanelOpen;
      const [isLater, isBack] = [wasAgentOpen, hasTakenPlace && !agent.isOpen];
      wasAgentOpen = agent.isOpen;
      if (isBack || isPanelOpen) hasTakenPlace = false;
      if (isBack) memory.set({ isPanelOpen: true });
      else if (areBothOpen && !query.matches) {
        hasTakenPlace = !isLater;
        memory.set(isLater ? { agent: { ...agent, isOpen: false } } : { isPanelOpen: false });
      }
    };
    const narrow = () => {
      wasAgentOpen = false;
      makeRoom();
    };
    narrow();
    query.addEventListener("change", narrow);
    const end = memory.subscribe(makeRoom);
    return () => {
      end();
      query.removeEventListener("change", narrow);
    };
  }, [memory, isPhone]);
}
