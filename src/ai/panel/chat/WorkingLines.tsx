import { useLayoutEffect, useRef } from "react";
import { Spinner } from "../../../ui/Spinner.tsx";
import { useRun } from "../desk/useDesk.ts";
import { AgentRichText } from "./AgentRichText.tsx";

/** So near to its end, the chat goes on following what comes. */
const nearEnd = 80;

/** The reply as it comes, and what the agent is about. The rest of the chat stays as it was drawn. */
export function WorkingLines() {
  const text = useRun((run) => run.draft?.text.trim() ?? "");
  const plan = useRun((run) => run.draft?.plan ?? 0);
  const line = useRef<HTMLParagraphElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end moves with the text
  useLayoutEffect(() => {
    const log = line.current?.parentElement;
    if (log && log.scrollHeight - log.scrollTop - log.clientHeight < nearEnd)
      log.scrollTop = log.scrollHeight;
  }, [text]);
  return (
    <>
      {text !== "" && (
        // It is read aloud once, when it is whole.
        <div className="agent-reply" aria-live="off">
          <AgentRichText text={text} />
        </div>
      )}
      <p ref={line} className="agent-step now" aria-live="off">
        <Spinner size={13} />
        <span>{plan > 0 ? `Writing the plan… ${plan.toLocaleString()} characters` : "Thinking…"}</span>
      </p>
    </>
  );
}
