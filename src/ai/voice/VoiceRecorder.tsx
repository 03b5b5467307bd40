import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { type AccountContextValue, useAccount } from "../../cloud/account/accountContext.ts";
import { useLayer } from "../../ui/layers.ts";
import { startDictation } from "./dictation.ts";
import { RecorderBar } from "./RecorderBar.tsx";
import type { SpeechRecording } from "./speechRecording.ts";

interface VoiceRecorderProps {
  /** Tidies what was said into notes. */
  polished: boolean;
  /** Each new number but 0 ends the recording, as its own button does. */
  stopRequest?: number;
  onText(text: string): void;
  onClose(): void;
}

/** Records from the moment when it is shown, and hands the words over. */
export function VoiceRecorder(props: VoiceRecorderProps) {
  const { polished, stopRequest = 0, onClose } = props;
  const account = useAccount();
  const newest = useRef<{ account: AccountContextValue; props: VoiceRecorderProps }>({ account, props });
  useLayoutEffect(() => {
    newest.current = { account, props };
  });
  const [recording, setRecording] = useState<SpeechRecording | null>(null);
  useEffect(() => {
    const started = startDictation(polished, {
      account: () => newest.current.account,
      onText: (text) => newest.current.props.onText(text),
      onClose: () => newest.current.props.onClose(),
    });
    setRecording(started);
    return started.close;
  }, [polished]);
  useEffect(() => {
    if (stopRequest) recording?.finish();
  }, [stopRequest, recording]);

  if (!recording) return null;
  return <Dictation recording={recording} isPolished={polished} onCancel={onClose} />;
}

interface DictationProps {
  recording: SpeechRecording;
  isPolished: boolean;
  onCancel(): void;
}

function Dictation({ recording, isPolished, onCancel }: DictationProps) {
  const bar = useRef<HTMLDivElement>(null);
  const [isRecording, setRecording] = useState(false);
  useEffect(
    () => recording.subscribe(() => setRecording(recording.state.stage === "recording")),
    [recording],
  );
  useLayer(onCancel, isRecording);
  useEndingKeys(recording, bar, isRecording);
  return (
    <RecorderBar
      ref={bar}
      recording={recording}
      label={isPolished ? "Dictating, polished" : "Dictating"}
      doneTitle="Stop and add text (Enter or Space)"
      cancelTitle="Cancel (Esc)"
      onCancel={onCancel}
    />
  );
}

/** While somebody dictates, Enter and Space write nothing: they end it, and so does what began a polished one. */
function useEndingKeys(
  recording: SpeechRecording,
  bar: { current: HTMLElement | null },
  isRecording: boolean,
): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, repeat, target } = event;
    const isPair = (key === "Meta" && ctrlKey) || (key === "Control" && metaKey);
    // Who went to a button of the recorder presses that one.
    if (!(key === "Enter" || key === " " || isPair) || bar.current?.contains(target as Node)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!repeat) recording.finish();
  });
  useEffect(() => {
    if (!isRecording) return undefined;
    const listen = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listen, true);
    return () => window.removeEventListener("keydown", listen, true);
  }, [isRecording]);
}
