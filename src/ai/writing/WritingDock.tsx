/*
 * Shows the state of a WritingDesk below the page and hands the person's choices back to it. The
 * dock keeps no state of its own: it subscribes to the desk and draws again when that changes.
 * While an answer runs there is only a way to stop it; afterwards come error, sources and the
 * choice to accept, retry or discard.
 */
import { useEffect, useLayoutEffect, useSyncExternalStore } from "react";
import { findBlockElement } from "../../seams/blockMarks.ts";
import { Button } from "../../ui/Button.tsx";
import { useLayer } from "../../ui/layers.ts";
import { Spinner } from "../../ui/Spinner.tsx";
import { spendText } from "../agent/agentSpend.ts";
import { WritingError } from "./WritingError.tsx";
import { WritingSources } from "./WritingSources.tsx";
import type { WritingDesk } from "./writingDesk.ts";
import "../pageFoot.css";
import "./writingHelp.css";

const growingMark = "data-growing";

/** Marks the lines that an answer is growing in. A sheet of its own would have the browser look at every block. */
function useGrowingMarks(ids: readonly string[]): void {
  // Marks are set before the browser paints. This effect only adds them, so a line that leaves the
  // list stays marked until the growing ends.
  useLayoutEffect(() => {
    for (const id of ids) findBlockElement(document, id)?.toggleAttribute(growingMark, true);
  }, [ids]);
  const isGrowing = ids.length > 0;
  // Depends on whether anything grows, not on the list, so the cleanup waits until the list is
  // empty or the dock goes. It searches the document because earlier ids are no longer at hand.
  useEffect(() => {
    if (!isGrowing) return undefined;
    return () => {
      for (const line of document.querySelectorAll(`[${growingMark}]`)) line.removeAttribute(growingMark);
    };
  }, [isGrowing]);
}

/** Below the page, while an answer is written into it and until the person is content with it. */
export function WritingDock({ desk, onOpenAgent }: { desk: WritingDesk; onOpenAgent(): void }) {
  // desk.state has to stay the same object between changes, or React would render without end.
  const { isRunning, isSearching, error, written, growingIds } = useSyncExternalStore(
    desk.subscribe,
    () => desk.state,
  );
  useGrowingMarks(growingIds);
  useLayer(isRunning ? desk.stop : desk.finish);
  return (
    <div className="page-foot writing-dock" role="status" aria-label="Ruvel AI">
      {isRunning ? (
        <div className="writing-progress">
          <Spinner size={15} />
          <span>{isSearching ? "Searching the web…" : "Ruvel AI is writing…"}</span>
          <Button onClick={desk.stop}>Stop</Button>
        </div>
      ) : (
        <>
          <WritingError error={error} onOpenAgent={onOpenAgent} />
          <WritingSources sources={written?.sources ?? []} />
          <div className="writing-foot">
            <Button variant="primary" onClick={desk.accept}>
              Done
            </Button>
            <Button variant="quiet" onClick={desk.retry}>
              Try again
            </Button>
            <Button variant="quiet" onClick={desk.discard}>
              Discard
            </Button>
            {written && written.spend.tokens > 0 && <small>{spendText(written.spend)}</small>}
          </div>
        </>
      )}
    </div>
  );
}
