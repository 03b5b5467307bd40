import { useEffect, useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { findBlockElement, marks } from "../../seams/blockMarks.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import { WritingDock } from "./WritingDock.tsx";
import { WritingPopover } from "./WritingPopover.tsx";
import { WritingDesk, type WritingSurroundings } from "./writingDesk.ts";

interface WritingHelpProps extends Pick<WritingSurroundings, "openPageId"> {
  /** Leads to how the agent runs: writing help runs in the same way. */
  onOpenAgent(): void;
}

/** The AI at the cursor: answers a question about a text, or writes into an empty line of the page. */
export function WritingHelp({ openPageId, onOpenAgent }: WritingHelpProps) {
  const surroundings = { store: useOpenStore(), account: useAccount(), openPageId };
  const [desk] = useState(() => new WritingDesk(surroundings));
  useLayoutEffect(() => {
    desk.surroundings = surroundings;
  });
  useEffect(() => desk.begin(), [desk]);
  useCalls(desk);
  const { context, isRunning, written } = useSyncExternalStore(desk.subscribe, () => desk.state);

  if (!context) return null;
  const openAgent = () => {
    desk.finish();
    onOpenAgent();
  };
  return context.target && (isRunning || written) ? (
    <WritingDock desk={desk} onOpenAgent={openAgent} />
  ) : (
    <WritingPopover desk={desk} context={context} onOpenAgent={openAgent} />
  );
}

/** Opens at the key, and wherever the editor offers it. */
function useCalls(desk: WritingDesk): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const element = document.activeElement?.closest<HTMLElement>(marks.editable);
    if (!element || !matchesShortcut(event, "ruvelAi")) return;
    event.preventDefault();
    event.stopPropagation();
    desk.open(element);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listen, true);
    const unfollow = followEvent("norvi:open-ai", ({ blockId, element }) => {
      // The menu that asked may still change the block.
      requestAnimationFrame(() => {
        const shown = element?.isConnected ? element : findBlockElement(document, blockId);
        const text = shown?.matches(marks.editable)
          ? shown
          : shown?.querySelector<HTMLElement>(marks.editable);
        if (text) desk.open(text);
      });
    });
    return () => {
      window.removeEventListener("keydown", listen, true);
      unfollow();
    };
  }, [desk]);
}
