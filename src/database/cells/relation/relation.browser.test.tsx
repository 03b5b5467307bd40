/*
 * Works relation cells and the property panel in a browser, against two small databases in a test
 * host. Each test first calls `related`, which builds both databases and sets the shared host,
 * then shows one component and finds its way by accessible names and the keyboard. What was stored
 * is read back from the host, mostly by polling, because a change may come later than the key or
 * click that caused it.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Column } from "../../../model/records.ts";
import { DatabaseActionsContext, StartUndoStepContext } from "../../../seams/workspaceContexts.ts";
import { database, property, row } from "../../engine/databaseFixture.ts";
import { createProperty } from "../../engine/properties/schemaChanges.ts";
import { PropertyPanel } from "../../properties/PropertyPanel.tsx";
import { CellEditor } from "../CellEditor.tsx";
import { TestDatabases } from "../hostFixture.tsx";

let host: TestDatabases;
// Closed after each test, so that the next one starts with a host and a page of its own.
afterEach(() => host.close());

/** Two tasks and two projects; the first task belongs to the first project. */
function related(task: Partial<Column>, project?: Partial<Column>): TestDatabases {
  // The projects get their "Tasks" column only when a second argument is given. House then starts
  // with t1, so both sides agree from the beginning, as t1 already holds p1.
  const projects = database(
    "Projects",
    [
      property("Name", "text"),
      property("Budget", "number", { number: { format: "USD" } }),
      ...(project ? [property("Tasks", "relation", { relationDatabaseId: "Tasks", ...project })] : []),
    ],
    [
      row("p1", { name: "House", budget: 500, ...(project && { tasks: ["t1"] }) }),
      row("p2", { name: "Garden", budget: 20 }),
    ],
  );
  const tasks = database(
    "Tasks",
    [property("Name", "text"), property("Project", "relation", { relationDatabaseId: "Projects", ...task })],
    [row("t1", { name: "Paint", project: ["p1"] }), row("t2", { name: "Dig" })],
  );
  host = new TestDatabases(tasks, projects);
  return host;
}

/**
 * Gives a function instead of the list, so that `expect.poll` reads the rows anew at each try. The
 * result has one entry for each row, in order, and undefined where a row has no such cell.
 */
const links = (databaseId: string, columnId: string) => () =>
  host.get(databaseId).rows.map(({ cells }) => cells[columnId]);

test("a link shows on both sides, and leaves the project that can keep it no longer", async () => {
  // Each column names the other as its pair, and a task may have one project only. Linking Paint
  // to Garden must therefore take it away from House.
  related({ relationPairColumnId: "tasks", relationLimit: "one" }, { relationPairColumnId: "project" });
  host.show(() => (
    <CellEditor
      view={host.view("Projects")}
      row={host.row("Projects", "p2")}
      column={host.column("Projects", "tasks")}
    />
  ));
  await page.getByRole("button", { name: "Tasks" }).click();
  await userEvent.keyboard("pai{Enter}{Escape}");
  // The project of t1 is replaced, not added to: ["p1"] becomes ["p2"]. t2 never had a link and
  // stays undefined.
  await expect.poll(links("Tasks", "project")).toEqual([["p2"], undefined]);
  expect(links("Projects", "tasks")()).toEqual([[], ["t1"]]);

  await page.getByRole("button", { name: "Tasks" }).click();
  await page.getByRole("button", { name: "Remove Paint" }).click();
  // Taking away the last link leaves an empty list, which differs from the undefined of a cell
  // that was never filled.
  await expect.poll(links("Tasks", "project")).toEqual([[], undefined]);
  expect(links("Projects", "tasks")()).toEqual([[], []]);
});

test("linked rows show what the relation asks for, and open", async () => {
  related({ relationShown: ["budget"] });
  host.show(() => (
    <CellEditor
      view={host.view("Tasks")}
      row={host.row("Tasks", "t1")}
      column={host.column("Tasks", "project")}
    />
  ));
  await page.getByRole("button", { name: "Project House" }).click();
  // The name of the button joins the title with the property shown beside it: a budget of 500 in
  // the USD format reads $500.00.
  await page.getByRole("button", { name: "House $500.00" }).click();
  expect(host.opened).toEqual(["p1"]);
});

test("a relation to no database yet asks for one, and goes on to its rows", async () => {
  related({ relationDatabaseId: undefined });
  // Collects what the cell holds whenever an undo step begins, and so the states that undo can
  // return to.
  const undoSteps: unknown[] = [];
  host.show(() => (
    <StartUndoStepContext value={() => undoSteps.push(host.row("Tasks", "t2").cells.project)}>
      <CellEditor
        view={host.view("Tasks")}
        row={host.row("Tasks", "t2")}
        column={host.column("Tasks", "project")}
      />
    </StartUndoStepContext>
  ));
  await page.getByRole("button", { name: "Project Choose a database" }).click();
  await userEvent.keyboard("proj{Enter}");
  // The focus has to move on to the search for rows by itself, or the keys typed next would miss
  // it.
  await expect.element(page.getByRole("combobox", { name: "Link to Projects" })).toHaveFocus();
  await userEvent.keyboard("gar{Enter}hou{Enter}");
  // Links stand in the order in which they were made, Garden before House. t1 had its link from
  // the start and is not touched.
  await expect.poll(links("Tasks", "project")).toEqual([["p1"], ["p2", "p1"]]);
  // However fast they follow each other, links are undone one by one.
  expect(undoSteps).toContainEqual(["p2"]);
});

test("on a page that is shared alone, a relation to another page says so and keeps its links", async () => {
  // No database of the host has this id, so the linked row cannot be looked up.
  related({ relationDatabaseId: "elsewhere" });
  host.show(() => (
    <DatabaseActionsContext value={null}>
      <CellEditor
        view={host.view("Tasks")}
        row={host.row("Tasks", "t1")}
        column={host.column("Tasks", "project")}
      />
    </DatabaseActionsContext>
  ));
  await page.getByRole("button", { name: "Project Not shared" }).click();
  await expect.element(page.getByRole("dialog")).toHaveTextContent(/^This database is on a page/);
  // Neither Delete nor closing the dialog may touch a link whose row cannot be shown here.
  await userEvent.keyboard("{Delete}{Escape}");
  expect(links("Tasks", "project")()).toEqual([["p1"], undefined]);
});

test("a relation becomes two-way with the links that it has, and one-way again", async () => {
  related({});
  host.show(() => (
    <PropertyPanel
      view={host.view("Tasks")}
      column={host.column("Tasks", "project")}
      canDelete
      onBack={() => {}}
      onClose={() => {}}
    />
  ));
  await page.getByRole("button", { name: "Two-way relation" }).click();
  await page.getByRole("switch", { name: "Two-way relation" }).click();
  await page.getByRole("textbox", { name: "Related property name" }).fill("To do");
  await userEvent.keyboard("{Enter}");
  // Read anew at each call, since the pair gets its id only when the relation becomes two-way and
  // loses it afterwards.
  const pairId = () => host.column("Tasks", "project").relationPairColumnId ?? "";
  await expect
    .poll(() => host.column("Projects", pairId()))
    .toMatchObject({ name: "To do", type: "relation" });
  // The new column is filled from links that exist already: t1 points to p1, so House gets t1 and
  // Garden gets no cell.
  expect(links("Projects", pairId())()).toEqual([["t1"], undefined]);

  await page.getByRole("button", { name: "Two-way relation" }).click();
  await page.getByRole("switch", { name: "Two-way relation" }).click();
  // Name and Budget are left: the paired column goes when the switch is turned off.
  await expect.poll(() => host.get("Projects").columns.length).toBe(2);
  expect(pairId()).toBe("");
});

test("a new relation begins with the choice of a database", async () => {
  related({});
  host.update("Tasks", (tasks) => ({
    ...tasks,
    columns: [...tasks.columns, createProperty(tasks, "relation")],
  }));
  // Found by its place at the end, as the id of the new property is not known beforehand.
  const newest = () => host.get("Tasks").columns.at(-1) as Column;
  host.show(() => (
    <PropertyPanel
      view={host.view("Tasks")}
      column={newest()}
      canDelete
      onBack={() => {}}
      onClose={() => {}}
    />
  ));
  await page.getByRole("combobox", { name: "Search for a database" }).fill("pro");
  await userEvent.keyboard("{Enter}");
  await page.getByRole("button", { name: "Add relation" }).click();
  await expect.poll(() => newest().relationDatabaseId).toBe("Projects");
});
