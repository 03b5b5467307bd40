/*
 * Shows the given warnings above a text field and calls onDelete only while the typed text equals
 * the workspace name exactly. Nothing is trimmed or lowercased: for a workspace called "Notes",
 * neither "notes" nor "Notes " unlocks the button.
 */
import { useState } from "react";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";

/** Deletes a workspace once its exact name is typed; that is the confirmation. */
export function DeletionForm({
  name,
  notes,
  isBusy = false,
  onDelete,
}: {
  name: string;
  /**
   * Each text is also its React key, so the texts must differ.
   */
  notes: readonly { text: string }[];
  isBusy?: boolean;
  onDelete(typedName: string): void;
}) {
  const [typed, setTyped] = useState("");
  return (
    <div className="settings-block settings-danger">
      <h3>Delete workspace</h3>
      {notes.map(({ text }) => (
        <p key={text} className="field-hint">
          {text}
        </p>
      ))}
      <form
        className="settings-form"
        onSubmit={(event) => {
          event.preventDefault();
          // Tests the button's condition again, so the handler does not depend on the disabled
          // button alone.
          if (typed === name && !isBusy) onDelete(typed);
        }}
      >
        <TextField
          aria-label={`Type “${name}” to confirm`}
          placeholder={`Type “${name}” to confirm`}
          autoComplete="off"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Button type="submit" variant="danger" disabled={typed !== name || isBusy}>
          Delete workspace
        </Button>
      </form>
    </div>
  );
}
