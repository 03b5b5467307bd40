/*
 * Makes a table block with three sample tasks, which the starter puts on its reading page under
 * another title.
 */
import { localize } from "../../i18n/localize.ts";
import { createDatabase } from "../constructors.ts";
import { newId } from "../ids.ts";
import type { DatabaseBlock } from "../records.ts";
import { column, options } from "./builders.ts";

/** A small table of tasks to try things on. Its rows carry neither times nor numbers. */
export function createSampleTracker(title = localize("Project tracker")): DatabaseBlock {
  const status = {
    ...options("Status", "status", { "Not started": "gray", "In progress": "blue", Done: "green" }),
    width: 170,
  };
  // Drops the counter for row numbers, as the rows below are written out here and not made by
  // createRow.
  const { nextRowNumber: _unused, ...database } = createDatabase(
    title,
    [column("Task", "text"), status, column("Due", "date")],
    "table",
    { boardColumnId: status.id },
  );
  const [task, , due] = database.columns;
  if (!task || !due) return database;
  const samples = [
    ["Shape the first milestone", "In progress"],
    ["Collect project notes", "Not started"],
    ["Celebrate the launch", "Done"],
  ] as const;
  // The wider first column is a copy with the same id, so the cells keyed by task.id still belong
  // to it.
  return {
    ...database,
    columns: database.columns.with(0, { ...task, width: 300 }),
    rows: samples.map(([name, state]) => ({
      id: newId("row"),
      cells: { [task.id]: localize(name), [status.id]: localize(state), [due.id]: "" },
    })),
  };
}
