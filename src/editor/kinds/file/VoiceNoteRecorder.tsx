/*
 * Records from the microphone and shows the time and the buttons to end it. Recording starts on
 * mounting and moves from "starting" to "recording" or "failed" through the callbacks given to
 * SoundRecording. Done, and leaving the screen, both finish the recording, whose result goes to
 * onDone; Cancel gives it up.
 */
import { X } from "lucide-react";
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { formatDuration, SoundRecording } from "./soundRecording.ts";

interface VoiceNoteRecorderProps {
  /** In seconds. */
  limit: number;
  /** Also called when the recorder leaves the screen while it records: nothing said is lost. */
  onDone(recording: Blob, seconds: number): void;
  onCancel(): void;
}

export function VoiceNoteRecorder({ limit, onDone, onCancel }: VoiceNoteRecorderProps) {
  const [state, setState] = useState<"starting" | "recording" | "failed">("starting");
  const [seconds, setSeconds] = useState(0);
  // Kept in a ref so the buttons can reach the recording that the effect made; nothing drawn
  // depends on it.
  const recording = useRef<SoundRecording | null>(null);
  const box = useRef<HTMLDivElement>(null);
  const doneButton = useRef<HTMLButtonElement>(null);
  // Calls the newest onDone without being a dependency of the effect, so a parent that passes a
  // new function at each render does not restart the recording.
  const done = useEffectEvent(onDone);

  useEffect(() => {
    const started = new SoundRecording(limit, {
      onStart: () => setState("recording"),
      onTick: setSeconds,
      onDone: (blob, length) => done(blob, length),
      onFail: () => setState("failed"),
    });
    recording.current = started;
    void started.start();
    // Runs on unmounting and also when limit changes, which ends this recording and begins
    // another.
    return () => started.finish();
  }, [limit]);

  // Before anything else looks for a place for the keyboard to go on at.
  useLayoutEffect(() => {
    if (document.activeElement === document.body) box.current?.focus({ preventScroll: true });
  }, []);
  useEffect(() => {
    // Somebody who has gone on writing elsewhere keeps the keyboard. The focus waits for
    // "recording" because the Done button is disabled before that and could not take it.
    const isWriting = document.activeElement?.matches("input, textarea, [contenteditable]");
    if (state === "recording" && !isWriting) doneButton.current?.focus({ preventScroll: true });
  }, [state]);

  // With a limit of 300 seconds, the countdown appears at 270, as "stops in 30s".
  const remaining = limit - seconds;
  return (
    <div ref={box} className="voice-recorder" role="status" tabIndex={-1}>
      {state === "failed" && (
        <span className="kind-error">
          Ruvel could not use the microphone. Check that one is connected and allowed.
        </span>
      )}
      {state === "starting" && <span className="voice-recorder-text">Starting microphone…</span>}
      {state === "recording" && (
        <>
          <span className="voice-recorder-dot" aria-hidden="true" />
          <span className="voice-recorder-time" translate="no">
            {formatDuration(seconds)}
          </span>
          <span className="voice-recorder-text">
            {remaining <= 30 ? `Recording · stops in ${remaining}s` : "Recording"}
          </span>
        </>
      )}
      {state !== "failed" && (
        <Button
          ref={doneButton}
          variant="primary"
          disabled={state !== "recording"}
          onClick={() => recording.current?.finish()}
        >
          Done
        </Button>
      )}
      <IconButton
        icon={X}
        label="Cancel"
        onClick={() => {
          // Cancelled before the parent hears of it: onCancel can take this recorder off the
          // screen, and its cleanup calls finish on the same recording.
          recording.current?.cancel();
          onCancel();
        }}
      />
    </div>
  );
}
