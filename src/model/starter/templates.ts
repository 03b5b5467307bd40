/*
 * Turns the kind picked in the "Add new" dialog into new page records. createFromTemplate looks up
 * the maker for a kind; most makers build a database, add sample rows to it and hand it to
 * templatePage, which puts it below a sentence of introduction. Rows are added to the database in
 * place, before the page is made. Nothing is stored here: the pages are returned to the caller.
 */
import { localize } from "../../i18n/localize.ts";
import {
  createDatabase,
  createOptionColumn,
  createPageRecord,
  createRow,
  statusOptions,
} from "../constructors.ts";
import { dayFromToday } from "../dateValues.ts";
import { createBlock } from "../kinds/textKinds.ts";
import type { DatabaseBlock, Page } from "../records.ts";
import { block, column, options } from "./builders.ts";
import { createProjectsSet } from "./projectsSet.ts";

/**
 * Taken from the catalog, so a new entry there widens the type, and the compiler then asks for its
 * maker below.
 */
export type TemplateKind = (typeof templateCatalog)[number]["kind"];

/** What the "Add new" dialog offers, in this order. */
export const templateCatalog = [
  { kind: "page", label: "Empty page", description: "Start from a blank page", icon: "" },
  { kind: "database", label: "Database", description: "An empty table you can shape", icon: "▦" },
  {
    kind: "projects",
    label: "Projects",
    description: "Projects linked to tasks, meetings and docs",
    icon: "🎯",
  },
  { kind: "tasks", label: "Tasks", description: "A board of to-dos by status", icon: "✅" },
  { kind: "docs", label: "Docs", description: "Specs, briefs and notes in one place", icon: "📘" },
  { kind: "meetings", label: "Meetings", description: "Meeting notes on a calendar", icon: "📅" },
  {
    kind: "content-calendar",
    label: "Content calendar",
    description: "Plan posts by publish date",
    icon: "\u{1F5D3}\uFE0F",
  },
  { kind: "reading-list", label: "Reading list", description: "Books, articles and podcasts", icon: "📚" },
  { kind: "journal", label: "Journal", description: "A dated entry for every day", icon: "📓" },
] as const;

/** What a card says of the pages that a template makes. */
export const templateCaptions: Partial<Record<TemplateKind, { caption: string }>> = {
  projects: { caption: "Table · Tasks, Meetings and Docs linked" },
  tasks: { caption: "Board by status" },
  docs: { caption: "List by category" },
  meetings: { caption: "Calendar by date" },
  "content-calendar": { caption: "Calendar by publish date" },
  "reading-list": { caption: "Gallery of books and articles" },
  journal: { caption: "List, newest first" },
};

/** One page with a sentence on what it is for and its database. */
export function templatePage(
  title: string,
  icon: string,
  parentId: string | null,
  intro: string,
  database: DatabaseBlock,
): Page[] {
  // Title and intro arrive in English and are translated here, the intro by block. The database's
  // own title is translated by the caller.
  return [createPageRecord(localize(title), icon, parentId, [block("paragraph", intro), database])];
}

/** Fills a row by the places of the properties; an undefined value leaves the cell out. */
function addRow(
  database: DatabaseBlock,
  values: (string | string[] | undefined)[],
  blocks?: Parameters<typeof createRow>[2],
): void {
  // A list shorter than the properties leaves the rest out too: three values for the four
  // properties of Tasks give a row without a Due cell. Values beyond the last property are
  // dropped. An empty string counts as a value and makes a cell.
  const cells = database.columns.flatMap((property, index) =>
    values[index] === undefined ? [] : [[property.id, values[index]] as const],
  );
  // Puts the row into the database itself, so callers go on with the same object.
  createRow(database, Object.fromEntries(cells), blocks);
}

function tasksPage(parentId: string | null): Page[] {
  // Made before the database, whose board needs the id of this column in its options.
  const status = createOptionColumn(localize("Status"), "status", statusOptions());
  const database = createDatabase(
    localize("Tasks"),
    [
      column("Name", "text"),
      status,
      options("Priority", "select", { High: "red", Medium: "yellow", Low: "gray" }),
      column("Due", "date"),
    ],
    "board",
    { boardColumnId: status.id },
  );
  // Option cells hold the translated name, so the values go through localize just as the options'
  // names do.
  addRow(database, [localize("Plan the week"), localize("In progress"), localize("High"), dayFromToday(1)]);
  addRow(database, [localize("Reply to messages"), localize("Not started"), localize("Medium")]);
  addRow(database, [localize("Set up Ruvel"), localize("Done"), localize("Low")]);
  return templatePage("Tasks", "✅", parentId, "Drag cards between columns as work moves along.", database);
}

function docsPage(parentId: string | null): Page[] {
  const database = createDatabase(
    localize("Docs"),
    [
      column("Name", "text"),
      options("Category", "select", { Guide: "green", Spec: "purple", Notes: "gray" }),
      column("Created", "created_time", 200),
    ],
    "list",
  );
  addRow(
    database,
    [localize("How we work"), localize("Guide")],
    [block("paragraph", "Write it down once, link it everywhere.")],
  );
  return templatePage("Docs", "📘", parentId, "Keep specs, briefs and notes together.", database);
}

function meetingsPage(parentId: string | null): Page[] {
  // Kept in a variable because the calendar needs the id of the column that places its rows.
  const date = column("Date", "date");
  // The type column is built without the options helper, which would send 1:1 through localize as
  // well.
  const database = createDatabase(
    localize("Meetings"),
    [
      column("Name", "text"),
      date,
      createOptionColumn(localize("Type"), "select", [
        ["1:1", "blue"],
        [localize("Team"), "green"],
        [localize("External"), "orange"],
      ]),
    ],
    "calendar",
    { calendarColumnId: date.id },
  );
  // createBlock gives a to-do without text, where block would need a text to translate.
  addRow(
    database,
    [localize("Weekly sync"), dayFromToday(1), localize("Team")],
    [block("heading3", "Agenda"), createBlock("todo"), block("heading3", "Notes")],
  );
  return templatePage(
    "Meetings",
    "📅",
    parentId,
    "Add a meeting on any day, then open it to take notes.",
    database,
  );
}

function contentCalendarPage(parentId: string | null): Page[] {
  const date = column("Publish date", "date");
  const database = createDatabase(
    localize("Content calendar"),
    [
      column("Title", "text"),
      options("Status", "status", {
        Idea: "gray",
        Drafting: "yellow",
        Scheduled: "blue",
        Published: "green",
      }),
      options("Channel", "multiselect", { Blog: "purple", Newsletter: "orange", Social: "pink" }),
      date,
    ],
    "calendar",
    { calendarColumnId: date.id },
  );
  // A multiselect cell holds a list of names, even for a single channel as in the newsletter row
  // below.
  const blogAndSocial = [localize("Blog"), localize("Social")];
  addRow(database, [localize("Launch announcement"), localize("Drafting"), blogAndSocial, dayFromToday(3)]);
  addRow(database, [
    localize("Monthly newsletter"),
    localize("Idea"),
    [localize("Newsletter")],
    dayFromToday(10),
  ]);
  const icon = "\u{1F5D3}\uFE0F";
  return templatePage("Content calendar", icon, parentId, "Plan what goes out, where, and when.", database);
}

function readingListPage(parentId: string | null): Page[] {
  const database = createDatabase(
    localize("Reading list"),
    [
      column("Title", "text"),
      options("Type", "select", { Book: "brown", Article: "blue", Podcast: "purple" }),
      options("Status", "status", { "To read": "gray", Reading: "blue", Finished: "green" }),
      column("Author", "text", 160),
      column("Rating", "number", 110),
    ],
    "gallery",
  );
  // Author and Rating get empty strings, so addRow writes cells for them, unlike values left out.
  addRow(database, [localize("Deep Work"), localize("Book"), localize("Reading"), "", ""]);
  const intro = "Everything you mean to read, and what you thought of it.";
  return templatePage("Reading list", "📚", parentId, intro, database);
}

function journalPage(parentId: string | null): Page[] {
  const date = column("Date", "date");
  // Sorted by date, descending, so that the latest entry stands first; the sort needs the id of
  // the date column made above.
  const database = createDatabase(
    localize("Journal"),
    [
      column("Entry", "text"),
      date,
      options("Mood", "select", { Great: "green", Good: "blue", Okay: "yellow", Low: "gray" }),
    ],
    "list",
    { sort: { columnId: date.id, direction: "desc" } },
  );
  addRow(
    database,
    [localize("First entry"), dayFromToday(), localize("Good")],
    [block("paragraph", "What happened today?")],
  );
  return templatePage("Journal", "📓", parentId, "One entry a day. Open an entry to write.", database);
}

function databasePage(parentId: string | null): Page[] {
  const database = createDatabase(localize("Untitled database"), [column("Name", "text")], "table");
  // Built without templatePage, as this page has no introduction above its table; the title is
  // therefore translated here.
  return [createPageRecord(localize("New database"), "▦", parentId, [database])];
}

/**
 * The record type demands a maker for every kind in the catalog. createProjectsSet fits because
 * its second parameter has a default.
 */
const makers: Record<TemplateKind, (parentId: string | null) => Page[]> = {
  page: (parentId) => [createPageRecord("", "", parentId, [createBlock()])],
  database: databasePage,
  projects: createProjectsSet,
  tasks: tasksPage,
  docs: docsPage,
  meetings: meetingsPage,
  "content-calendar": contentCalendarPage,
  "reading-list": readingListPage,
  journal: journalPage,
};

/** The new pages of a kind; the first is the one to open. An unknown kind gives none. */
export function createFromTemplate(kind: string, parentId: string | null): Page[] {
  // Asks for an own key, as an inherited name such as toString would otherwise be found and
  // called.
  return Object.hasOwn(makers, kind) ? makers[kind as TemplateKind](parentId) : [];
}
