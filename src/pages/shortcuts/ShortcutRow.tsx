/*
 * Draws one shortcut in the settings, either as fixed keys with a lock or as a button that records
 * new ones. The row keeps no recording of its own: key presses are judged against the recording it
 * is given, and the result goes up through onRecord and comes back as a property. While recording,
 * an area below the button says what to do next and offers to save or cancel once there is a
 * combination.
 */
import { Lock, RotateCcw } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { localize } from "../../i18n/localize.ts";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import type { ShortcutOverrides } from "../../ui/shortcuts/shortcutOverrides.ts";
import type { ShortcutDef } from "../../ui/shortcuts/shortcutTable.ts";
import { shortcutText, workingBindings } from "../../ui/shortcuts/shortcutText.ts";
import { heldModifiers, joinLabels, judgePress, type ShortcutRecording } from "./recording.ts";
import { ShortcutCombo, ShortcutCombos } from "./ShortcutKeys.tsx";

interface ShortcutRowProps {
  entry: ShortcutDef;
  /**
   * Needed together with the overrides to judge a press, since the keys may belong to another
   * entry.
   */
  list: readonly ShortcutDef[];
  overrides: ShortcutOverrides;
  /** Set while this row waits for its new keys. */
  recording: ShortcutRecording | null;
  onStart(): void;
  /**
   * The message is optional; without one, only the recording changes.
   */
  onRecord(recording: ShortcutRecording, message?: string): void;
  onCancel(): void;
  /** The focus went elsewhere. */
  onLeave(): void;
  onSave(): void;
  onReset(): void;
}

export function ShortcutRow(props: ShortcutRowProps) {
  const { entry, overrides } = props;
  const bindings = workingBindings(entry, overrides);
  // A fixed entry gets no button, so a recording can't be started from its row.
  if (!entry.fixed) return <ChangeableRow {...props} bindings={bindings} />;
  return (
    <div className="shortcut-row">
      <span>{entry.label}</span>
      <span className="fixed-keys">
        {entry.text ? <span>{entry.text}</span> : <ShortcutCombos combos={bindings} />}
        <Lock size={12} aria-label="Can't be changed" />
      </span>
    </div>
  );
}

function ChangeableRow(props: ShortcutRowProps & { bindings: string[] }) {
  const { entry, list, overrides, recording, bindings, onRecord } = props;
  const keyButton = useRef<HTMLButtonElement>(null);
  const isRecording = recording !== null;
  // Tells the end of a recording from the first drawing, when the row must not take the focus.
  const wasRecording = useRef(false);
  useEffect(() => {
    const row = keyButton.current?.closest(".shortcut-entry");
    // The keys come to the row's button; when it is done, the focus is kept there.
    if (isRecording || (wasRecording.current && row?.contains(document.activeElement)))
      keyButton.current?.focus();
    wasRecording.current = isRecording;
  }, [isRecording]);

  const onKeyDown = (event: KeyboardEvent) => {
    // Plain Tab keeps its normal work during a recording, so that the keyboard can reach Cancel
    // and Replace.
    if (!recording || (event.key === "Tab" && isPlainKey(event))) return;
    // Otherwise Enter or Space would also click the button, and handlers further up would act on
    // keys that are only being recorded.
    event.preventDefault();
    event.stopPropagation();
    // A key held down counts once. This comes after preventDefault, so the repeats have no effect
    // of their own either.
    if (event.repeat) return;
    // Enter confirms only once a combination is there; before that, or with Shift, it is judged
    // like any other press.
    if (event.key === "Enter" && isPlainKey(event) && !event.shiftKey && recording.combo) {
      // With clashes Enter does nothing, so keys are taken from another shortcut only through the
      // Replace button.
      if (recording.clashes.length === 0) props.onSave();
      return;
    }
    const judged = judgePress(recording, entry, event.nativeEvent, { list, overrides });
    onRecord(judged.recording, judged.message);
  };

  // Two bindings are read out with "or" between them. Without bindings the joined text is empty,
  // and the fallback gives "currently not set".
  const names = bindings.map((combo) => shortcutText(combo)).join(` ${localize("or")} `) || "not set";
  const defaultKeys = shortcutText(entry.keys);
  return (
    <div
      className={isRecording ? "shortcut-entry recording" : "shortcut-entry"}
      onBlur={(event) => {
        // React's onBlur also hears the elements inside. Moving from the key button to Cancel
        // stays within the entry and goes on recording; a focus that goes nowhere has a null
        // relatedTarget and counts as leaving.
        if (isRecording && !event.currentTarget.contains(event.relatedTarget)) props.onLeave();
      }}
    >
      <div className="shortcut-row">
        <span>{entry.label}</span>
        {overrides[entry.id] !== undefined && !isRecording && (
          <IconButton
            icon={RotateCcw}
            size={14}
            label={`Reset ${entry.label} to ${defaultKeys}`}
            data-tip={`Reset to ${defaultKeys}`}
            onClick={props.onReset}
          />
        )}
        <button
          ref={keyButton}
          type="button"
          id={`shortcut-${entry.id}`}
          className="key-button"
          aria-label={
            isRecording
              ? `Recording a new shortcut for ${entry.label}`
              : `Change ${entry.label}, currently ${names}`
          }
          onClick={isRecording ? undefined : props.onStart}
          onKeyDown={onKeyDown}
          onKeyUp={(event) => {
            // Letting go of a modifier updates the preview only until a combination is recorded;
            // after that, releasing its keys must not disturb it.
            if (recording && !recording.combo)
              onRecord({ ...recording, held: heldModifiers(event.nativeEvent) });
          }}
        >
          {recording ? (
            <RecordedKeys recording={recording} />
          ) : bindings.length > 0 ? (
            <ShortcutCombos combos={bindings} />
          ) : (
            <span>Not set</span>
          )}
        </button>
      </div>
      {recording && <CaptureArea {...props} recording={recording} />}
    </div>
  );
}

/**
 * A finished combination goes before held modifiers: holding Shift alone shows "Shift…", and with
 * nothing held the button asks for keys.
 */
function RecordedKeys({ recording }: { recording: ShortcutRecording }) {
  if (recording.combo) return <ShortcutCombo combo={recording.combo} />;
  if (!recording.held) return <span>Press keys…</span>;
  return (
    <>
      <ShortcutCombo combo={recording.held} />
      <span>…</span>
    </>
  );
}

/**
 * The order matters: an error is told first, even if a combination is there, and clashes are
 * mentioned only for a combination.
 */
function captureText({ error, combo, clashes }: ShortcutRecording): string {
  if (error) return `${error} Try other keys, or press Esc.`;
  if (!combo) return "Press the new keys. Esc cancels.";
  return clashes.length > 0
    ? `Already used for ${joinLabels(clashes)}. Replacing leaves that with no shortcut.`
    : "Press Enter to save, or press other keys to try again.";
}

function CaptureArea({ recording, onCancel, onSave }: ShortcutRowProps & { recording: ShortcutRecording }) {
  // Pressing the mouse on the text here would take the focus off the key button and so end the
  // recording. Clicks on the buttons still work.
  return (
    <div className="capture-area" onMouseDown={(event) => event.preventDefault()}>
      <p className={recording.error ? "form-error" : undefined}>{captureText(recording)}</p>
      {recording.combo && (
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button variant="primary" onClick={onSave}>
            {recording.clashes.length > 0 ? "Replace" : "Save"}
          </Button>
        </>
      )}
    </div>
  );
}
