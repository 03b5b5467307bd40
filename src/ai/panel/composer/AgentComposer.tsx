import { ArrowUp, Mic, Square } from "lucide-react";
import { type FormEvent, type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import { slots } from "../../../seams/slots.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isByFinger } from "../../../ui/isByFinger.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { withDictated } from "./withDictated.ts";
import "./composer.css";

interface AgentComposerProps {
  text: string;
  onChange(text: string): void;
  /** A run is on: it can be stopped, and nothing can be sent. */
  isBusy?: boolean;
  placeholder: string;
  /** Takes the text away once it was sent. */
  onSend(): void;
  onStop?(): void;
  /** Stands in the bar below the text. */
  children?: ReactNode;
}

/** Where people say what they want, with the keyboard or by speaking. */
export function AgentComposer({
  text,
  onChange,
  isBusy = false,
  placeholder,
  onSend,
  onStop,
  children,
}: AgentComposerProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  /** How often the recorder was asked to stop; null while nobody dictates. */
  const [stopRequests, setStopRequests] = useState<number | null>(null);
  const voice = slots.voice.value;
  const isDictating = stopRequests !== null;

  const send = (event?: FormEvent) => {
    event?.preventDefault();
    onSend();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey || isImeKey(event.nativeEvent)) return;
    event.preventDefault();
    send();
  };
  const stop = () => {
    onStop?.();
    if (!isByFinger()) box.current?.focus();
  };
  const endDictation = () => {
    setStopRequests(null);
    box.current?.focus();
  };

  return (
    <form className="agent-composer" onSubmit={send}>
      <textarea
        ref={box}
        rows={1}
        dir="auto"
        autoFocus={!isByFinger()}
        aria-label="Message the agent"
        placeholder={placeholder}
        value={text}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      {isDictating && voice && (
        <voice.Recorder
          polished={false}
          stopRequest={stopRequests}
          onText={(words) => onChange(withDictated(box.current?.value ?? text, words))}
          onClose={endDictation}
        />
      )}
      <div className="agent-bar">
        {children}
        {voice && (
          <IconButton
            icon={Mic}
            label={isDictating ? "Stop dictating" : "Dictate"}
            data-tip={isDictating ? "Stop and add what you said" : "Dictate: speak your request"}
            aria-pressed={isDictating}
            onClick={() => setStopRequests((count) => (count === null ? 0 : count + 1))}
          />
        )}
        {/* Two elements: one that became the other under the press that stops would send what is written next. */}
        {isBusy && onStop ? (
          <button
            key="stop"
            type="button"
            className="agent-send stop"
            aria-label="Stop"
            data-tip="Stop"
            onClick={stop}
          >
            <Square size={12} fill="currentColor" aria-hidden="true" />
          </button>
        ) : (
          <button
            key="send"
            type="submit"
            className="agent-send"
            aria-label="Send"
            data-tip="Send"
            disabled={text.trim() === ""}
          >
            <ArrowUp size={16} aria-hidden="true" />
          </button>
        )}
      </div>
    </form>
  );
}
