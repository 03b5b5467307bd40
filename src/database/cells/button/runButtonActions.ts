import { openLink } from "../../../api/links.ts";
import { queueMentionNotification } from "../../../cloud/notifications/outbox.ts";
import { localize } from "../../../i18n/localize.ts";
import { buttonActions, fillVariables } from "../../../model/buttons.ts";
import type { ButtonAction, DatabaseBlock, Row } from "../../../model/records.ts";
import type { ButtonPress } from "../../../seams/slots.ts";
import { programs, regionOf } from "../../engine/reading/region.ts";
import { appendRows } from "../../engine/rows/addRows.ts";
import { setInRows } from "../../engine/rows/cellEdits.ts";
import { newRow } from "../../engine/rows/newRow.ts";
import { ownSignature } from "../../views/ownSignature.ts";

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
) => unknown;

/** Adds a row at the end; a database without properties has no place for its title. */
function appendRow(database: DatabaseBlock, title: string): DatabaseBlock {
  const [first] = database.columns;
  return appendRows(database, [newRow(database, first && { [first.id]: title }, null, ownSignature())]);
}

interface DataChange {
  databaseId: string;
  change(database: DatabaseBlock): DatabaseBlock;
}

/** What a step changes in a database; nothing when it does something else or lacks what it needs. */
function dataChange(
  action: ButtonAction,
  fill: (text: string) => string,
  row: PressedRow | undefined,
): DataChange | undefined {
  if (action.kind === "addPage" && action.databaseId) {
    const title = fill(action.title);
    return { databaseId: action.databaseId, change: (database) => appendRow(database, title) };
  }
  if (action.kind !== "editRow" && action.kind !== "editPages") return undefined;
  const { kind, columnId } = action;
  const databaseId = kind === "editRow" ? row?.databaseId : action.databaseId;
  if (!databaseId || !columnId) return undefined;
  const text = fill(action.value);
  // What the settings hold is the same everywhere; what variables bring is read as the person writes it.
  const value = { text, region: text === action.value ? programs : regionOf() };
  const isWanted = ({ id }: Row) => kind === "editPages" || id === row?.rowId;
  return { databaseId, change: (database) => setInRows(database, columnId, value, isWanted, ownSignature()) };
}

const steps: { [Kind in Exclude<ButtonAction["kind"], "editRow" | "editPages">]: Step<Kind> } = {
  variables: ({ variables: defined }, _press, fill, variables) => {
    for (const { name, value } of defined) if (name.trim()) variables.set(name.trim(), fill(value));
  },
  confirm: ({ message }, _press, fill) => window.confirm(fill(message) || localize("Continue?")),
  insert: (_action, { insertTemplate }, _fill, variables) => insertTemplate(variables),
  addPage: ({ title }, { onCreatePage }, fill) => {
    onCreatePage?.(fill(title), false);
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
  let waiting: DataChange[] = [];
  /** What steps in a row change in databases is undone together. */
  const write = () => {
    const changes = waiting;
    waiting = [];
    if (changes.length === 0) return;
    press.databases?.updateDatabases((databases) => {
      for (const { databaseId, change } of changes) databases.update(databaseId, change);
    });
  };
  for (const action of buttonActions(press.button)) {
    const change = dataChange(action, fill, row);
    if (change) {
      waiting.push(change);
      continue;
    }
    if (action.kind !== "variables") write();
    const step = steps[action.kind as keyof typeof steps] as Step<ButtonAction["kind"]> | undefined;
    if (step?.(action as never, press, fill, variables) === false) return;
  }
  write();
}
