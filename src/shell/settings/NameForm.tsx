/*
 * Edits a workspace name and hands the trimmed text to onSave; without canChange the field is
 * disabled and the button is left out.
 */
import { useState } from "react";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";

/** The name of a workspace, to read or to change. */
export function NameForm({
  name,
  canChange = true,
  isBusy,
  onSave,
}: {
  name: string;
  canChange?: boolean;
  isBusy: boolean;
  onSave(name: string): void;
}) {
  // Taken from the prop on mount only, so a later change of name does not overwrite what is typed.
  const [text, setText] = useState(name);
  const wanted = text.trim();
  // With the name "Team", typing " Team " trims to the same name and cannot be saved, and neither
  // can blanks alone.
  const canSave = wanted !== "" && wanted !== name && !isBusy;
  return (
    <form
      className="settings-form"
      onSubmit={(event) => {
        event.preventDefault();
        if (canSave) onSave(wanted);
      }}
    >
      <TextField
        label="Workspace name"
        maxLength={80}
        disabled={!canChange}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      {canChange && (
        <Button type="submit" variant="primary" disabled={!canSave}>
          Save
        </Button>
      )}
    </form>
  );
}
