/*
 * Builds two pages: a tracker with 10,000 tasks, and the 300 projects that the tasks refer to.
 * Values follow from the row's index, so each run gets the same tasks. The columns depend on each
 * other: the rollup reads a budget through the relation, one formula multiplies two numbers, and
 * others build on that product.
 */
import { createColumn, createDatabase, createRow } from "../src/model/constructors.ts";
import type { ColumnType, Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { sentence } from "./openWorkspace.ts";

export const rowCount = 10_000;
const projectCount = 300;
const statuses = ["Not started", "In progress", "Done"];
const tags = ["Garden", "House", "Office", "Travel"];

/** A tracker of many tasks with 13 properties, three of them formulas, one a rollup and one empty, and its projects. */
export function trackerPages(): Page[] {
  const projects = createDatabase(
    "Projects",
    [createColumn("Name", "text", { id: "name" }), createColumn("Budget", "number", { id: "budget" })],
    "table",
    { id: "projects" },
  );
  // The relation stores row ids, so the projects have to exist before the tasks.
  const projectIds = Array.from({ length: projectCount }, (_, index) => {
    return createRow(projects, { name: `Project ${index}`, budget: index * 100 }).id;
  });

  // The id is the name in lower case, and the row values and the rollup refer to columns by it. A
  // column renamed here needs its key renamed there.
  const column = (name: string, type: ColumnType, rest = {}) =>
    createColumn(name, type, { id: name.toLowerCase(), ...rest });
  const tasks = createDatabase(
    "Tasks",
    [
      column("Name", "text"),
      column("Note", "text"),
      column("Status", "status", { options: statuses }),
      column("Tags", "multiselect", { options: tags }),
      column("Due", "date"),
      column("Hours", "number"),
      column("Rate", "number"),
      column("Project", "relation", { relationDatabaseId: "projects" }),
      column("Budget", "rollup", {
        rollup: { relationColumnId: "project", targetColumnId: "budget", fn: "sum" },
      }),
      column("Cost", "formula", { formula: 'prop("Hours") * prop("Rate")' }),
      column("Share", "formula", { formula: 'round(prop("Cost") / max(prop("Budget"), 1) * 100)' }),
      column("Summary", "formula", {
        formula: 'if(prop("Status") == "Done", "Done: ", "Open: ") + prop("Name") + ", " + prop("Cost")',
      }),
      column("Closed", "date"),
    ],
    "table",
    { id: "tasks" },
  );
  for (let index = 0; index < rowCount; index++) {
    // 7919 shares no factor with 10,000, so each task number occurs once, but out of order: row 1
    // is Task 7919, row 2 is Task 5838. Days stop at 28 and so exist in every month; row 30 is due
    // 2026-07-03. Row 1 has 1 hour at 55 and a project budget of 100, which makes a cost of 55 and
    // a share of 55. Project 0 has a budget of 0, which the share's max turns into 1 before
    // dividing. Closed gets no value and stays empty.
    createRow(tasks, {
      name: `Task ${(index * 7919) % rowCount}`,
      note: `Remember the ${index % 13} things`,
      status: statuses[index % 3],
      tags: [tags[index % 4] as string, tags[(index >> 2) % 4] as string],
      due: `2026-${String((index % 12) + 1).padStart(2, "0")}-${String((index % 28) + 1).padStart(2, "0")}`,
      hours: index % 40,
      rate: 50 + (index % 7) * 5,
      project: [projectIds[index % projectCount] as string],
    });
  }
  return [
    page("tracker", [paragraph("above", sentence), tasks], { title: "Tracker" }),
    page("projects_page", [projects], { title: "Projects" }),
  ];
}
