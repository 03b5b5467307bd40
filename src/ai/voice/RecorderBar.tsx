/*
 * Draws one recording as a bar whose words and buttons follow its stage. It keeps no state of its
 * own: it subscribes to the `SpeechRecording`, and its buttons call that object or the `onCancel`
 * of whoever shows the bar. Both dictation and meetings use it, each with its own label and tips.
 */
import { Square, X } from "lucide-react";
import { type ReactNode, type Ref, useSyncExternalStore } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { formatDuration } from "../../editor/kinds/file/soundRecording.ts";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import type { SpeechRecording } from "./speechRecording.ts";
import "./recorderBar.css";

interface RecorderBarProps {
  recording: SpeechRecording;
  /** What is being recorded. */
  label: ReactNode;
  doneTitle: string;
  cancelTitle: string;
  /**
   * Called by the X in every stage, and by Settings when nothing is left to try again.
   */
  onCancel(): void;
  /** More to press while it records. */
  children?: ReactNode;
  /**
   * Reaches the outer element, so that dictation can tell a key pressed on one of these buttons
   * from one pressed elsewhere.
   */
  ref?: Ref<HTMLDivElement>;
}

/**
 * One text for each stage besides "recording" and "error". A new stage needs its words here, or it
 * shows a spinner with nothing beside it.
 */
const busyTexts = {
  starting: "Starting microphone…",
  transcribing: "Transcribing…",
  polishing: "Polishing…",
} as const;

/** How a recording stands, and what can be done with it. */
export function RecorderBar({
  recording,
  label,
  doneTitle,
  cancelTitle,
  onCancel,
  children,
  ref,
}: RecorderBarProps) {
  const { openDialog } = useAccount();
  // `subscribe`, like `finish` and `retry` below, is passed on without its object, so these must
  // work without a `this` from the call.
  const { stage, seconds, error, canRetry } = useSyncExternalStore(
    recording.subscribe,
    () => recording.state,
  );
  const openSettings = () => {
    openDialog({ kind: "settings", section: "voice" });
    // What was said waits for another try. Without that there is nothing to come back to.
    if (!canRetry) onCancel();
  };
  return (
    <div ref={ref} className="recorder-bar" role="status" data-stage={stage}>
      {stage === "recording" ? (
        <>
          <i className="recorder-dot" aria-hidden="true" />
          {/* Nobody wants to hear each second. */}
          <time translate="no" aria-hidden="true">
            {formatDuration(seconds)}
          </time>
          <span className="recorder-label">{label}</span>
        </>
      ) : stage === "error" ? (
        <span className="recorder-label recorder-error">{error}</span>
      ) : (
        <>
          <Spinner size={14} />
          <span className="recorder-label">{busyTexts[stage]}</span>
        </>
      )}
      <span className="recorder-actions">
        {stage === "recording" && (
          <>
            {children}
            <Button variant="primary" data-tip={doneTitle} onClick={recording.finish}>
              <Square size={11} fill="currentColor" aria-hidden="true" />
              Done
            </Button>
          </>
        )}
        {stage === "error" && (
          <>
            {canRetry && <Button onClick={recording.retry}>Try again</Button>}
            <Button variant="quiet" onClick={openSettings}>
              Settings
            </Button>
          </>
        )}
        <IconButton icon={X} label="Cancel" data-tip={cancelTitle} onClick={onCancel} />
      </span>
    </div>
  );
}
