/*
 * Asks for the key ideas after a focus session and, on request, shows the notes below the answer
 * for comparison. The text stays in the field alone: no code here reads it, and it goes when the
 * screen closes. Each way out calls the same onDone.
 */
import { useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { TextArea } from "../../../ui/fields/TextField.tsx";
import { useLayer } from "../../../ui/layers.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { SkipButton } from "../review/SkipButton.tsx";
import { screenPeriod } from "../screenPeriod.ts";
import { NotesOutline } from "./NotesOutline.tsx";
import "../review/review.css";

interface FreeRecallProps {
  context: AddonContext;
  pageIds: readonly string[];
  onDone(): void;
}

/** What somebody remembers of their notes, in their own words. Nobody keeps it. */
export function FreeRecall({ context, pageIds, onDone }: FreeRecallProps) {
  // This goes from false to true once. The text area keeps its place in the tree, so the answer
  // stays, while the footer button has a new key and is mounted afresh, which lets its autoFocus
  // work.
  const [isCompared, setCompared] = useState(false);
  const snapshot = useSnapshot(context, screenPeriod, isCompared);
  useLayer(onDone);
  return (
    <section className="study-review" aria-label="Review">
      <header className="study-review-head">
        <span>Focus done</span>
        <span>Quick recall before your break</span>
      </header>
      <div className="study-card">
        <p className="study-front">Without looking: what were the key ideas?</p>
        <TextArea autoFocus rows={5} aria-label="Key ideas" placeholder="Write what you remember…" />
        {snapshot && <NotesOutline workspace={snapshot.workspace} pageIds={pageIds} />}
      </div>
      <footer className="study-foot">
        {isCompared ? (
          <Button key="break" className="study-next" autoFocus onClick={onDone}>
            Start break
          </Button>
        ) : (
          <Button key="compare" className="study-next" onClick={() => setCompared(true)}>
            Compare with my notes
          </Button>
        )}
      </footer>
      <div className="study-leave">
        <SkipButton onSkip={onDone} />
      </div>
    </section>
  );
}
