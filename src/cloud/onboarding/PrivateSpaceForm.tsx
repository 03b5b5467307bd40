/*
 * Creates a workspace that is kept on this device, and holds the start choices that the cloud form
 * uses too. The form registers a space to get its id, writes the first content under that id, and
 * then switches to it and closes the dialog. If the writing fails, the space is taken out again
 * and the error is passed on to be shown.
 */
import { useState } from "react";
import type { Workspace } from "../../model/records.ts";
import { createStarterWorkspace } from "../../model/starter/starterWorkspace.ts";
import { localSpaceOwner } from "../../platform/openedWorkspace.ts";
import { writeStoredValue } from "../../store/device/storedValues.ts";
import { Button } from "../../ui/Button.tsx";
import { CardChoice } from "../../ui/fields/Choice.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useAccount } from "../account/accountContext.ts";
import { useRequest } from "../account/useRequest.ts";

/**
 * The private form below offers "starter" and "empty"; "copy" belongs to the cloud form.
 */
export type StartContent = "starter" | "copy" | "empty";

/**
 * The const assertion keeps the value as the literal "starter", which the typed options of
 * CardChoice need; a plain string would not fit.
 */
export const starterChoice = {
  value: "starter",
  label: "Starter pages",
  hint: "A welcome page and a project tracker to build on",
} as const;
export const emptyChoice = { value: "empty", label: "Empty", hint: "Start with a blank workspace" } as const;

/**
 * Builds new objects on each call, so two empty workspaces do not share their page map or lists.
 */
export function emptyWorkspace(name: string): Workspace {
  return {
    version: 2,
    name,
    pages: {},
    rootPageIds: [],
    trash: [],
    favorites: [],
    recents: [],
    settings: { theme: "system", sidebarWidth: 260 },
  };
}

/** A further workspace that never leaves this device. */
export function PrivateSpaceForm() {
  const { user, addSpace, removeSpace, switchTo, closeDialog, notify } = useAccount();
  const [name, setName] = useState("");
  const [start, setStart] = useState<"starter" | "empty">("starter");
  const { busy, error, run } = useRequest("Could not create the workspace. Try again.");
  const trimmed = name.trim();

  const create = async () => {
    // The user's id is part of the place where the content is stored, so nothing is made without
    // one.
    if (!user) return;
    const id = addSpace(trimmed);
    // The starter workspace brings its own name, which the typed one replaces; the empty one takes
    // the name directly.
    const workspace =
      start === "empty" ? emptyWorkspace(trimmed) : { ...createStarterWorkspace(), name: trimmed };
    try {
      // Awaited before the switch, so the workspace has its content stored by the time it is
      // opened.
      await writeStoredValue(localSpaceOwner(user.id, id), workspace);
    } catch (failure) {
      // Another try would otherwise make a second one.
      removeSpace(id);
      // Thrown again so that run gets the failure and the person sees it. The switch and the
      // notice below are skipped.
      throw failure;
    }
    switchTo(id);
    closeDialog();
    notify(`${trimmed} is ready.`);
  };

  return (
    <form
      className="setup-form"
      onSubmit={(event) => {
        event.preventDefault();
        void run(create);
      }}
    >
      <TextField
        label="Workspace name"
        placeholder="Student life"
        required
        maxLength={80}
        data-autofocus
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <CardChoice<"starter" | "empty">
        label="Start with"
        value={start}
        onChange={setStart}
        options={[starterChoice, emptyChoice]}
      />
      <p role="alert" className="setup-news form-error">
        {error}
      </p>
      <Button type="submit" variant="primary" busy={busy} disabled={!trimmed}>
        Create workspace
      </Button>
    </form>
  );
}
