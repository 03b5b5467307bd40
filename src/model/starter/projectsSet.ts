/*
 * Builds a set of four pages around linked databases: Projects, with Tasks, Meetings and Docs as
 * its sub-pages. The databases are made first, then their relation columns are paired, then sample
 * rows are added and linked, and last the pages are wrapped round them. The databases are changed
 * in place along the way, so the order counts. Properties are found by their place in the column
 * list, which ties the numbers in the pairing and linking calls to the order of the columns.
 */
import { localize } from "../../i18n/localize.ts";
import {
  createDatabase,
  createOptionColumn,
  createPageRecord,
  createRow,
  linkRows,
  pairRelationColumns,
  statusOptions,
} from "../constructors.ts";
import { dayFromToday } from "../dateValues.ts";
import { newId } from "../ids.ts";
import type { Block, Column, DatabaseBlock, Page } from "../records.ts";
import { block, callout, column, options } from "./builders.ts";

/**
 * A function, since Projects and Tasks need a status column object each.
 */
const status = () => createOptionColumn(localize("Status"), "status", statusOptions());

/** The property at a place of a database just made; its first is a copy of the one given. */
function columnAt(database: DatabaseBlock, index: number): Column {
  const found = database.columns[index];
  if (!found) throw new Error(`The template has no property ${index}`);
  return found;
}

function createDatabases() {
  const [projectStatus, taskStatus] = [status(), status()];
  const projects = createDatabase(
    localize("Projects"),
    [
      column("Name", "text"),
      projectStatus,
      column("Lead", "text", 150),
      column("Timeline", "date"),
      column("Tasks", "relation", 220),
      column("Meetings", "relation", 220),
      column("Docs", "relation", 220),
    ],
    "table",
    { boardColumnId: projectStatus.id },
  );
  const tasks = createDatabase(
    localize("Tasks"),
    [
      column("Name", "text"),
      taskStatus,
      options("Priority", "select", { High: "red", Medium: "yellow", Low: "gray" }),
      column("Due", "date"),
      column("Project", "relation", 200),
    ],
    "board",
    { boardColumnId: taskStatus.id },
  );
  const meetingDate = column("Date", "date");
  const meetings = createDatabase(
    localize("Meetings"),
    [
      column("Name", "text"),
      meetingDate,
      options("Type", "select", { Kickoff: "purple", Standup: "blue", Review: "orange" }),
      column("Project", "relation", 200),
    ],
    "calendar",
    { calendarColumnId: meetingDate.id },
  );
  const docs = createDatabase(
    localize("Docs"),
    [
      column("Name", "text"),
      options("Category", "select", { Brief: "blue", Spec: "purple", Notes: "gray" }),
      column("Project", "relation", 200),
      column("Last edited", "last_edited_time", 200),
    ],
    "list",
  );
  // Places count from 0: 4 in projects is Tasks and 4 in tasks is Project, while 3 in meetings and
  // 2 in docs are their Project columns. Moving a column means changing these numbers here and in
  // fillDatabases.
  pairRelationColumns(columnAt(projects, 4), projects, columnAt(tasks, 4), tasks);
  pairRelationColumns(columnAt(projects, 5), projects, columnAt(meetings, 3), meetings);
  pairRelationColumns(columnAt(projects, 6), projects, columnAt(docs, 2), docs);
  return { projects, tasks, meetings, docs };
}

const sampleTasks = [
  ["Write the project brief", "High"],
  ["Schedule a kickoff", "High"],
  ["Define success metrics", "Medium"],
  ["Share plan with stakeholders", "Medium"],
  ["Your first task", "Medium"],
] as const;

function fillDatabases({ projects, tasks, meetings, docs }: ReturnType<typeof createDatabases>): void {
  // Gives the values to the properties from the first on. The project's four fill Name, Status,
  // Lead (empty) and Timeline; its relations come from linkRows. More values than properties would
  // throw in columnAt.
  const cells = (database: DatabaseBlock, ...values: string[]) =>
    Object.fromEntries(values.map((value, index) => [columnAt(database, index).id, value]));

  const project = createRow(
    projects,
    cells(projects, localize("Your first project"), localize("In progress"), "", dayFromToday()),
    [
      block("heading2", "TL;DR"),
      callout("💡", "Sum up the project in one or two sentences: what it is and why it matters."),
      block("heading2", "Goals"),
      block("bulleted", "What does success look like?"),
      block("bulleted", "How will you know you got there?"),
    ],
  );
  sampleTasks.forEach(([name, priority], index) => {
    // The first task is due 2 days from today, the fifth 6.
    const due = dayFromToday(index + 2);
    const task = createRow(
      tasks,
      cells(tasks, localize(name), localize("Not started"), localize(priority), due),
    );
    // Takes both rows with both columns, since a relation is held on either side.
    linkRows(project, columnAt(projects, 4), task, columnAt(tasks, 4));
  });
  const kickoff = createRow(
    meetings,
    cells(meetings, localize("Kickoff meeting"), dayFromToday(1), localize("Kickoff")),
    [
      block("heading3", "Agenda"),
      block("todo", "Introductions"),
      block("todo", "Walk through the brief"),
      block("heading3", "Notes"),
    ],
  );
  linkRows(project, columnAt(projects, 5), kickoff, columnAt(meetings, 3));
  const doc = createRow(docs, cells(docs, localize("Goals & strategy"), localize("Brief")), [
    block("paragraph", "Write down the thinking behind the project, so that everybody can follow it."),
  ]);
  linkRows(project, columnAt(projects, 6), doc, columnAt(docs, 2));
}

/** Projects with their tasks, meetings and docs, each in a database of its own page. */
export function createProjectsSet(parentId: string | null, now = Date.now()): [Page, ...Page[]] {
  const databases = createDatabases();
  fillDatabases(databases);
  // The four pages share one time, by which isUntouchedStarterPage knows sub-pages made together
  // with their projects page.
  const page = (title: string, icon: string, parent: string | null, blocks: Block[]) =>
    createPageRecord(localize(title), icon, parent, blocks, now);

  const projects = page("Projects", "🎯", parentId, [
    block(
      "paragraph",
      "Every project links to its tasks, meetings and docs. Open a project to see them below its title.",
    ),
    databases.projects,
  ]);
  const children = [
    page("Tasks", "✅", projects.id, [databases.tasks]),
    page("Meetings", "📅", projects.id, [databases.meetings]),
    page("Docs", "📘", projects.id, [databases.docs]),
  ];
  const links = children.map((child): Block => ({ id: newId("page-link"), type: "page", pageId: child.id }));
  // The sub-pages need the id of the projects page, so their links can only be added afterwards,
  // to a copy. The projects page stays first, which createFromTemplate and the starter rely on.
  return [{ ...projects, blocks: [...projects.blocks, ...links] }, ...children];
}
