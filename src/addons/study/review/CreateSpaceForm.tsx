/*
 * Asks for the name and kind of a new study space and hands both to `createSpace`. They live in
 * local state until the form is submitted, by its button or by Enter in the name field.
 * Submitting, Cancel and Escape all end in `onClose`, so it is the owner that takes the form away.
 */
import { useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import type { SpaceKind } from "../cards/spaceData.ts";
import { createSpace } from "./createSpace.ts";
import { SpaceKindPicker } from "./SpaceKindPicker.tsx";

interface CreateSpaceFormProps {
  context: AddonContext;
  onClose(): void;
}

export function CreateSpaceForm({ context, onClose }: CreateSpaceFormProps) {
  const [name, setName] = useState("");
  const [kind, setKind] = useState<SpaceKind>("course");
  return (
    <form
      className="study-create"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        createSpace(context, name, kind);
        onClose();
      }}
      onKeyDown={(event) => {
        // An Escape that an input method needs for its composition must not close the form and
        // lose the name.
        if (event.key === "Escape" && !isImeKey(event.nativeEvent)) onClose();
      }}
    >
      <TextField
        autoFocus
        aria-label="Name"
        placeholder="Name it: a course, a book, a skill…"
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <SpaceKindPicker value={kind} onPick={setKind} />
      <footer>
        <Button onClick={onClose}>Cancel</Button>
        <Button variant="primary" type="submit">
          Create space
        </Button>
      </footer>
    </form>
  );
}
