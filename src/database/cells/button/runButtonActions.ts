import { openLink } from "../../../api/links.ts";
import { queueMentionNotification } from "../../../cloud/notifications/outbox.ts";
import { buttonActions, coerceActionValue, fillVariables } from "../../../model/buttons.ts";
import { mapShared } from "../../../model/mapShared.ts";
import { currentUserId } from "../../../model/people.ts";
import type { ButtonAction, DatabaseBlock, Row } from "../../../model/records.ts";
import type { ButtonPress } from "../../../seams/slots.ts";
import { insertRow, newRow } from "../../engine/rows/newRow.ts";
import { stampRow } from "../../views/cellEdits.ts";

/** The row whose button was pressed. */
export interface PressedRow {
  databaseId: string;
  rowId: string;
}

/** Answers false when the person wants no further step. */
type Step<Kind extends ButtonAction["kind"]> = (
  action: Extract<ButtonAction, { kind: Kind }>,
  press: ButtonPress,
  fill: (text: string) => string,
  variables: Map<string, string>,
  row: PressedRow | undefined,
) => unknown;

/** Sets one property of the rows that are wanted, all at one time. */
function setInRows(
  database: DatabaseBlock,
  columnId: string,
  text: string,
  isWanted: (row: Row) => boolean,
): DatabaseBlock {
  const column = database.columns.find(({ id }) => id === columnId);
  if (!column) return database;
  const now = Date.now();
  const rows = mapShared(database.rows, (row) => {
    if (!isWanted(row)) return row;
    return stampRow(
      { ...row, cells: { ...row.cells, [columnId]: coerceActionValue(column.type, text) } },
      now,
    );
  });
  return rows === database.rows ? database : { ...database, rows };
}

/** Adds a row at the end; a database without properties has no place for its title. */
function appendRow(database: DatabaseBlock, title: string): DatabaseBlock {
  const [first] = database.columns;
  const userId = currentUserId();
  return insertRow(database, newRow(database, first && { [first.id]: title }, null, { userId }));
}

const steps: { [Kind in ButtonAction["kind"]]: Step<Kind> } = {
  variables: ({ variables: defined }, _press, fill, variables) => {
    for (const { name, value } of defined) if (name.trim()) variables.set(name.trim(), fill(value));
  },
  confirm: ({ message }, _press, fill) => window.confirm(fill(message) || "Continue?"),
  insert: (_action, { insertTemplate }, _fill, variables) => insertTemplate(variables),
  addPage: ({ databaseId, title }, { databases, onCreatePage }, fill) => {
    const name = fill(title);
    if (!databaseId) onCreatePage?.(name, false);
    else databases?.updateDatabase(databaseId, (database) => appendRow(database, name));
  },
  editRow: ({ columnId, value }, { databases }, fill, _variables, row) => {
    if (!row || !columnId) return;
    const text = fill(value);
    databases?.updateDatabase(row.databaseId, (database) =>
      setInRows(database, columnId, text, ({ id }) => id === row.rowId),
    );
  },
  editPages: ({ databaseId, columnId, value }, { databases }, fill) => {
    if (!databaseId || !columnId) return;
    const text = fill(value);
    databases?.updateDatabase(databaseId, (database) => setInRows(database, columnId, text, () => true));
  },
  notify: ({ userIds }, { place, button }) => {
    if (!place || userIds.length === 0) return;
    const key = `button:${button.id}:${Date.now()}`;
    queueMentionNotification({ kind: "mention", userIds, pageId: place.pageId, blockId: button.id, key });
  },
  open: ({ pageId, url }, { pages, onOpenPage }, fill) => {
    if (pageId && pages && Object.hasOwn(pages, pageId)) onOpenPage?.(pageId);
    else if (url.trim()) void openLink(fill(url.trim()));
  },
};

/**
 * Carries out what a button does, step by step. A step that lacks what it needs is passed over; a person who
 * declines a confirmation ends the run.
 */
export function runButtonActions(press: ButtonPress, row?: PressedRow): void {
  const variables = new Map<string, string>();
  const fill = (text: string) => fillVariables(text, variables);
  for (const action of buttonActions(press.button)) {
    const step = steps[action.kind] as Step<ButtonAction["kind"]> | undefined;
    if (step?.(action as never, press, fill, variables, row) === false) return;
  }
}
