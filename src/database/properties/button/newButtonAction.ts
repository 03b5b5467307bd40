/*
 * Makes a blank step of a given kind, with an id of its own.
 */
import { localize } from "../../../i18n/localize.ts";
import { newId } from "../../../model/ids.ts";
import type { ButtonAction } from "../../../model/records.ts";

type Kind = ButtonAction["kind"];
/**
 * Demands an entry for each kind with the fields of just that kind, so a kind added to
 * `ButtonAction` does not compile until its blank fields are given.
 */
type Fields = { [Each in Kind]: Omit<Extract<ButtonAction, { kind: Each }>, "id"> };

/**
 * A function, so that no two steps share an array and the message is translated at the time of the
 * call.
 */
const fieldsOf = (): Fields => ({
  insert: { kind: "insert" },
  addPage: { kind: "addPage", databaseId: "", title: "" },
  editRow: { kind: "editRow", columnId: "", value: "" },
  editPages: { kind: "editPages", databaseId: "", columnId: "", value: "" },
  notify: { kind: "notify", userIds: [] },
  confirm: { kind: "confirm", message: localize("Are you sure?") },
  open: { kind: "open", pageId: "", url: "" },
  variables: { kind: "variables", variables: [{ name: "", value: "" }] },
});

/** A new step of a button, with nothing chosen yet. */
export function createButtonAction(kind: Kind): ButtonAction {
  return { id: newId("act"), ...fieldsOf()[kind] } as ButtonAction;
}
