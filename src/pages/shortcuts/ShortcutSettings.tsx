/*
 * Lists the shortcuts in groups, filtered by a search, and holds the state for changing them. At
 * most one recording exists at a time, and it is handed only to the row whose id it carries. Rows
 * report presses and clicks; saving and resetting write to the shared overrides, from which the
 * list is drawn again. What happens is also put into a status line for screen readers.
 */
import { Lock } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { localize } from "../../i18n/localize.ts";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useLayer } from "../../ui/layers.ts";
import {
  assignShortcut,
  resetAllShortcuts,
  resetShortcut,
  setShortcutRecording,
} from "../../ui/shortcuts/shortcutOverrides.ts";
import type { ShortcutDef } from "../../ui/shortcuts/shortcutTable.ts";
import { shortcutText } from "../../ui/shortcuts/shortcutText.ts";
import { clashesOf, joinLabels, type ShortcutRecording, startRecording } from "./recording.ts";
import { ShortcutRow } from "./ShortcutRow.tsx";
import { groupShortcuts, searchShortcuts, useShortcutList } from "./shortcutList.ts";
import "./shortcuts.css";

/** The settings in which people give shortcuts other keys. */
export function ShortcutSettings() {
  const { list, overrides } = useShortcutList();
  const [query, setQuery] = useState("");
  const [recording, setRecording] = useState<ShortcutRecording | null>(null);
  const [message, setMessage] = useState("");
  const searchRef = useRef<HTMLInputElement>(null);
  const [isAskingReset, setAskingReset] = useState(false);
  // Counts changed entries, not saves: when Undo takes keys from Redo, both have an override and
  // this is 2.
  const changed = Object.keys(overrides).length;
  const groups = groupShortcuts(searchShortcuts(list, overrides, query, localize));

  const isRecording = recording !== null;
  // Keeps the shared flag in step with the recording. The cleanup also clears it when the settings
  // close in the middle of one.
  useEffect(() => {
    setShortcutRecording(isRecording);
    return () => setShortcutRecording(false);
  }, [isRecording]);

  const start = (entry: ShortcutDef) => {
    // The question about resetting all would otherwise stay open beside the recording.
    setAskingReset(false);
    setRecording(startRecording(entry.id));
    setMessage(`Recording a new shortcut for ${entry.label}. Press the keys, or Escape to cancel.`);
  };
  // Ends a recording with words for the status line. A row that loses the focus skips this and
  // ends its recording silently.
  const finish = (words: string) => {
    setRecording(null);
    setMessage(words);
  };
  const cancel = () => finish("Cancelled.");
  // Escape ends the recording, and not the settings around it.
  useLayer(cancel, isRecording);
  const save = (entry: ShortcutDef) => {
    // Until a combination has been recorded there is nothing to save, and the recording goes on.
    if (!recording?.combo) return;
    // The clashes go along, so that the entries which had these keys give them up in the same
    // step.
    assignShortcut(entry.id, recording.combo, recording.clashes);
    finish(`${entry.label} is now ${shortcutText(recording.combo)}.`);
  };
  const reset = (entry: ShortcutDef) => {
    const keys = shortcutText(entry.keys);
    // The default keys may have been given to another shortcut since. Then nothing is reset yet:
    // the row opens as a recording with those keys filled in, and the person chooses Replace or
    // Cancel.
    const clashes = clashesOf(entry, entry.keys, { list, overrides });
    if (clashes.length === 0) {
      resetShortcut(entry.id);
      finish(`${entry.label} is back to ${keys}.`);
      return;
    }
    start(entry);
    // Replaces the blank recording that start has just set, as the message below replaces its
    // message. React draws once for the whole click, so only these last values show.
    setRecording({ ...startRecording(entry.id), combo: entry.keys, clashes });
    setMessage(`${keys} is now used for ${joinLabels(clashes)}. Press Tab to reach Replace or Cancel.`);
  };

  return (
    <section className="shortcut-settings">
      <h2>Keyboard shortcuts</h2>
      <div className="shortcut-search">
        <TextField
          ref={searchRef}
          type="search"
          placeholder="Search by action or key"
          aria-label="Search shortcuts"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <ResetAll
          changed={changed}
          isAsking={isAskingReset}
          onAsk={setAskingReset}
          onReset={() => {
            resetAllShortcuts();
            // With no overrides left the "Reset all" button is disabled and can't hold the focus,
            // so the search field takes it.
            searchRef.current?.focus();
            setMessage("All shortcuts are back to their defaults.");
          }}
        />
      </div>
      <p className="shortcut-note">
        <span>Click a shortcut, then press the new keys. Ones with a</span>
        <Lock size={12} aria-label="lock" />
        <span>can't be changed.</span>
      </p>
      {groups.map(([name, entries]) => (
        <section key={name} className="shortcut-group">
          <h3>{name}</h3>
          {entries.map((entry) => (
            <ShortcutRow
              key={entry.id}
              entry={entry}
              list={list}
              overrides={overrides}
              recording={recording?.id === entry.id ? recording : null}
              onStart={() => start(entry)}
              onRecord={(next, words) => {
                setRecording(next);
                // A press without words leaves the last message standing.
                if (words) setMessage(words);
              }}
              onCancel={cancel}
              onLeave={() => setRecording((current) => (current?.id === entry.id ? null : current))}
              onSave={() => save(entry)}
              onReset={() => reset(entry)}
            />
          ))}
        </section>
      ))}
      {groups.length === 0 && <p className="shortcut-none">{`No shortcuts match “${query.trim()}”.`}</p>}
      <p role="status" className="only-read-aloud">
        {message}
      </p>
    </section>
  );
}

interface ResetAllProps {
  changed: number;
  isAsking: boolean;
  onAsk(isAsking: boolean): void;
  onReset(): void;
}

/**
 * Swaps the button for a question and back. The parent holds isAsking, because starting a
 * recording closes the question too.
 */
function ResetAll({ changed, isAsking, onAsk, onReset }: ResetAllProps) {
  const button = useRef<HTMLButtonElement>(null);
  const wasAsking = useRef(false);
  useEffect(() => {
    // After Keep, the focus returns to the button that asked. The first drawing doesn't count, so
    // opening the settings leaves the focus alone.
    if (wasAsking.current && !isAsking) button.current?.focus();
    wasAsking.current = isAsking;
  }, [isAsking]);

  if (!isAsking) {
    return (
      <Button ref={button} disabled={changed === 0} onClick={() => onAsk(true)}>
        Reset all
      </Button>
    );
  }
  // The focus starts on Keep, so pressing Enter again right away resets nothing.
  return (
    <div className="reset-question">
      <span>{changed === 1 ? "Reset 1 shortcut?" : `Reset all ${changed}?`}</span>
      <Button ref={(keep) => keep?.focus()} onClick={() => onAsk(false)}>
        Keep
      </Button>
      <Button
        variant="danger"
        onClick={() => {
          // Closes the question as well as resetting; onReset alone would leave it open.
          onAsk(false);
          onReset();
        }}
      >
        Reset
      </Button>
    </div>
  );
}
