import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { shortcutHint } from "../../ui/shortcuts/shortcutText.ts";
import type { FocusSession } from "./focusSession.ts";
import { type FocusTimer, timeLeft } from "./focusTimer.ts";

function firstHint(): string {
  // Fingers have no keys to press.
  if (isTouchFirst()) return "Top edge for controls";
  const keys = shortcutHint("zenMap");
  return keys
    ? `Map (${keys}) · top edge for controls · Esc twice to leave`
    : "Map · top edge for controls · Esc twice to leave";
}

interface ZenHintProps {
  isEscapeArmed: boolean;
  session: FocusSession;
  timer: FocusTimer;
  now: number;
  /** People who are new here learn where everything is. */
  isFirst: boolean;
}

/** The one thing that is said at the lower edge now, if there is any. */
export function ZenHint({ isEscapeArmed, session, timer, now, isFirst }: ZenHintProps) {
  const { phase, minutes } = timer;
  const startAgain = () => session.restart(minutes);
  if (isEscapeArmed) {
    return (
      <p role="status" className="zen-hint">
        Esc again to leave Zen
      </p>
    );
  }
  if (phase === "break") {
    return (
      <p className="zen-hint">
        <span role="timer">{`Break · ${timeLeft(timer, now)}`}</span>
        <HintButton label="Skip" onPress={startAgain} />
      </p>
    );
  }
  if (phase === "done") {
    return (
      <p className="zen-hint">
        <span role="status">Ready for another round?</span>
        <HintButton label={`Start ${minutes} min`} onPress={startAgain} />
        <HintButton label="Not now" onPress={() => session.dismiss()} />
      </p>
    );
  }
  return isFirst ? <p className="zen-hint">{firstHint()}</p> : null;
}

function HintButton({ label, onPress }: { label: string; onPress(): void }) {
  return (
    // The text keeps the caret.
    <button type="button" onMouseDown={(event) => event.preventDefault()} onClick={onPress}>
      {label}
    </button>
  );
}
