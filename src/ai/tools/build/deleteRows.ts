/*
 * Picks rows by title, id or all, sets the locked ones aside and removes the rest through a
 * WorkspaceBuilder. The answer tells what was deleted, what was held back and which names found
 * nothing. It throws when no row matches or when all that match are locked.
 */
import { removeRows } from "../../../database/engine/rows/rowEdits.ts";
import { rowTitle, titleText } from "../../../model/databaseIndex.ts";
import type { Row } from "../../../model/records.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { nameKey } from "../toolRecords.ts";
import { planTexts } from "./planValues.ts";
import { noRowsMatched, summarizeRows } from "./rowNames.ts";
import { WorkspaceBuilder } from "./workspaceBuilder.ts";

/** Deletes rows: those with the titles or ids, or all. Links to them stay, so that undoing brings them back whole. */
export const deleteRows: WritingTool = (workspace, args, context) => {
  const builder = new WorkspaceBuilder(workspace, context);
  const database = builder.get(args.database);
  // Keyed for comparing, while the value keeps the title as it was typed for the report.
  const titles = new Map(planTexts(args.titles).map((title) => [nameKey(title), title]));
  const ids = new Set(planTexts(args.ids));
  const isAll = args.all === true;
  const keyOf = (row: Row) => nameKey(titleText(database, row));
  // Rows that share a title are all taken.
  const named = database.rows.filter((row) => isAll || ids.has(row.id) || titles.has(keyOf(row)));
  if (named.length === 0) throw noRowsMatched(database);

  // Only a person deletes what is locked.
  const isHeld = ({ locked, passwordLocked }: Row) => locked === true || passwordLocked === true;
  const held = named.filter(isHeld).map((row) => rowTitle(database, row));
  const taken = named.filter((row) => !isHeld(row));
  if (taken.length === 0) throw new BuildError(`Locked rows can't be deleted: ${held.join(", ")}.`);
  // Goes over the locked rows too, so that they aren't also reported as not found. With Milk
  // locked and no Tea, asking for Milk, Soap and Tea deletes Soap, holds Milk and misses only Tea.
  for (const row of named) {
    titles.delete(keyOf(row));
    ids.delete(row.id);
  }
  const missing = isAll ? [] : [...titles.values(), ...ids];
  builder.edits.update(database.id, (latest) => removeRows(latest, new Set(taken.map(({ id }) => id))));
  return builder.finish(builder.pageOf(database.id)?.id ?? "", [
    summarizeRows((count) => `Delete ${count} from`, database, taken),
    ...(held.length > 0 ? [`Locked, so not deleted: ${held.join(", ")}`] : []),
    ...(missing.length > 0 ? [`Not found: ${missing.join(", ")}`] : []),
  ]);
};
