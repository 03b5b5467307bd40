import { useSyncExternalStore } from "react";
import { marks } from "../../seams/blockMarks.ts";
import { Button } from "../../ui/Button.tsx";
import { useLayer } from "../../ui/layers.ts";
import { Spinner } from "../../ui/Spinner.tsx";
import { spendText } from "../agent/agentSpend.ts";
import { WritingError } from "./WritingError.tsx";
import { WritingSources } from "./WritingSources.tsx";
import type { WritingDesk } from "./writingDesk.ts";
import "./writingHelp.css";

/** Marks the lines that an answer is growing in. */
function GrowingLines({ ids }: { ids: readonly string[] }) {
  if (ids.length === 0) return null;
  const lines = ids.map((id) => `.${marks.shell}[data-block-id="${CSS.escape(id)}"]`).join(",");
  const tint = `@layer ai{${lines}{background:var(--accent-soft);box-shadow:8px 0 0 var(--accent-soft),-8px 0 0 var(--accent-soft)}}`;
  return <style>{tint}</style>;
}

/** Below the page, while an answer is written into it and until the person is content with it. */
export function WritingDock({ desk, onOpenAgent }: { desk: WritingDesk; onOpenAgent(): void }) {
  const { isRunning, isSearching, error, written, growingIds } = useSyncExternalStore(
    desk.subscribe,
    () => desk.state,
  );
  useLayer(isRunning ? desk.stop : desk.finish);
  return (
    <div className="writing-dock" role="status" aria-label="Ruvel AI">
      <GrowingLines ids={growingIds} />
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
