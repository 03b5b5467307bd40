/*
 * Checks what describeDeletion says about an edit by comparing one fixed workspace with a changed
 * one for each case. The fixture holds a database with three rows, two views, two properties and a
 * template, a paragraph, and a linked view; a further database sits on the page of the first row.
 * An undefined message means that nothing is to be announced.
 */
import { expect, test } from "vitest";
import { changePropertyType, updateProperty } from "../../../database/engine/properties/schemaChanges.ts";
import { addView, deleteView, selectView } from "../../../model/blocks/savedViews.ts";
import { createDatabase } from "../../../model/constructors.ts";
import type { Block, ColumnType, DatabaseBlock, Row, Workspace } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { describeDeletion } from "./describeDeletion.ts";

const name = { id: "name", name: "Name", type: "text" as const };
const inner = createDatabase("Steps", [name], "table", { id: "steps" });
const planned: Row = { id: "plan", cells: { name: "Write the plan" }, blocks: [inner] };
const rows: Row[] = [planned, { id: "call", cells: { name: "Call", budget: 5 } }, { id: "rest", cells: {} }];
/**
 * Options on a number property let this one column serve the cases for a lost option and for a
 * changed type.
 */
const budget = { id: "budget", name: "Budget", type: "number" as const, options: ["High", "Low"] };
const templates: Row[] = [{ id: "weekly", cells: {}, templateName: "Weekly" }];
const columns = [name, budget];
const tasks = addView(createDatabase("Tasks", columns, "table", { id: "tasks", rows, templates }), "second");
/**
 * Stands outside the database and refers to it by id, so its loss is reported under its own name,
 * "This week".
 */
const linked: Block = {
  id: "linked",
  type: "view",
  databaseId: "tasks",
  layout: { id: "own", name: "This week", view: "list" },
};
const before = [tasks, paragraph("line", "Words"), linked];

/**
 * Replaces only the given fields; everything else keeps its identity, as after a real edit, and
 * describeDeletion relies on identity to skip what is unchanged.
 */
const withTasks = (change: Partial<DatabaseBlock>): Block[] => [{ ...tasks, ...change }, ...before.slice(1)];
/**
 * The second page is there even when empty, so a database can move to it without a page being
 * added.
 */
const pages = (home: Block[], other: Block[] = []) => workspace([page("home", home), page("other", other)]);

/**
 * Only the row "call" has a budget, 5. Changing to "person" empties it and is announced; "select"
 * keeps a value and is not.
 */
const retyped = (type: ColumnType) => updateProperty(tasks, "budget", changePropertyType(budget, type));

test.each<[string, Workspace, string | undefined]>([
  ["a letter", pages([tasks, paragraph("line", "Words!"), linked]), undefined],
  ["a block of text", pages([tasks, linked]), undefined],
  [
    "a row, and with it the database on its page",
    pages(withTasks({ rows: rows.slice(1) })),
    "Deleted “Write the plan”",
  ],
  ["a row without a name", pages(withTasks({ rows: rows.slice(0, 2) })), "Deleted “Untitled”"],
  ["several rows", pages(withTasks({ rows: [] })), "Deleted 3 rows"],
  ["a view", pages([deleteView(tasks, "second"), ...before.slice(1)]), "Deleted “View 2”"],
  ["a property", pages(withTasks({ columns: [name] })), "Deleted “Budget”"],
  ["a template", pages(withTasks({ templates: [] })), "Deleted “Weekly”"],
  ["an option", pages(withTasks({ columns: [name, { ...budget, options: ["High"] }] })), "Deleted “Low”"],
  [
    "the values of a property with its type",
    pages([retyped("person"), ...before.slice(1)]),
    "Emptied “Budget”",
  ],
  ["nothing of a property with another type", pages([retyped("select"), ...before.slice(1)]), undefined],
  ["another view chosen", pages([selectView(tasks, "default"), ...before.slice(1)]), undefined],
  ["a database", pages(before.slice(1)), "Deleted “Tasks”"],
  [
    "a database on the page of a row",
    pages(withTasks({ rows: [{ ...planned, blocks: [] }, ...rows.slice(1)] })),
    "Deleted “Steps”",
  ],
  ["a database that went to another page", pages(before.slice(1), [tasks]), undefined],
  ["a view of a database elsewhere", pages(before.slice(0, 2)), "Deleted “This week”"],
])("%s", (_, after, message) => {
  expect(describeDeletion(pages(before), after)).toBe(message);
});
