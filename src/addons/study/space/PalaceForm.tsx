/*
 * Edits the name and the spots of one memory palace, new or existing. The spots are held as the
 * raw text of the area and parsed again on each render, so the count, the Save button and the
 * submit all work on the same list. Nothing leaves the form before the submit, when savedPalace
 * builds the palace that onSave receives.
 */
import { useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { TextArea, TextField } from "../../../ui/fields/TextField.tsx";
import { readSpots, savedPalace } from "../cards/spaceChanges.ts";
import type { MemoryPalace } from "../cards/spaceData.ts";
import { countedSpots } from "./palaceTexts.ts";

interface PalaceFormProps {
  /** Missing for a new one. */
  palace?: MemoryPalace;
  onSave(palace: MemoryPalace): void;
  /**
   * Without it the Delete button is not drawn, as for a new palace.
   */
  onDelete?: () => void;
  onCancel(): void;
}

const example = `One spot per line, in the order you walk them:
Front door
Shoe rack
Mirror in the hall
Kitchen table`;

export function PalaceForm({ palace, onSave, onDelete, onCancel }: PalaceFormProps) {
  // The palace seeds the state only on mount; a later change of the prop does not touch what was
  // typed.
  const [name, setName] = useState(palace?.name ?? "");
  const [text, setText] = useState(palace?.spots.join("\n") ?? "");
  const spots = readSpots(text);
  return (
    <form
      className="study-palace-form"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // The empty list is refused here as well, not only by the disabled button.
        if (spots.length > 0) onSave(savedPalace(name, spots, palace));
      }}
    >
      <TextField
        autoFocus
        aria-label="Name"
        placeholder="Name it: My home, the walk to work…"
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <TextArea
        rows={6}
        aria-label="Spots"
        placeholder={example}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <footer>
        {onDelete && (
          <Button variant="quiet" className="study-delete" onClick={onDelete}>
            Delete palace
          </Button>
        )}
        <small>{countedSpots(spots.length)}</small>
        <Button onClick={onCancel}>Cancel</Button>
        <Button variant="primary" type="submit" disabled={spots.length === 0}>
          Save palace
        </Button>
      </footer>
    </form>
  );
}
