/*
 * Shows a finished answer with its sources and what it used, and leaves each decision to the desk:
 * insert, retry or close. It holds no state, so the text on screen is the one in the desk's
 * result.
 */
import { useEffect, useRef } from "react";
import { Button } from "../../ui/Button.tsx";
import { spendText } from "../agent/agentSpend.ts";
import { WritingSources } from "./WritingSources.tsx";
import type { WritingDesk, WritingState } from "./writingDesk.ts";

interface WritingResultProps {
  desk: WritingDesk;
  /**
   * Null is ruled out by the type: the popover renders this only once there is a result.
   */
  result: NonNullable<WritingState["result"]>;
  /** It takes the place of what was selected. */
  isReplacing: boolean;
}

/** An answer that waits to be taken into the text. */
export function WritingResult({ desk, result, isReplacing }: WritingResultProps) {
  const { text, sources, spend } = result;
  const take = useRef<HTMLButtonElement>(null);
  // What had the focus went with the question.
  useEffect(() => take.current?.focus({ preventScroll: true }), []);
  // An empty text is still a result. It shows a notice and Insert is disabled, while trying again
  // and discarding stay possible. The spend is left out when no tokens were counted.
  return (
    <>
      {text ? (
        <p className="writing-result" dir="auto" translate="no">
          {text}
        </p>
      ) : (
        <p className="writing-result">No text came back. Try again?</p>
      )}
      <WritingSources sources={sources} />
      <div className="writing-foot">
        <Button ref={take} variant="primary" disabled={!text} onClick={desk.insert}>
          {isReplacing ? "Replace selection" : "Insert"}
        </Button>
        <Button variant="quiet" onClick={desk.retry}>
          Try again
        </Button>
        <Button variant="quiet" onClick={desk.close}>
          Discard
        </Button>
        {spend.tokens > 0 && <small>{spendText(spend)}</small>}
      </div>
    </>
  );
}
