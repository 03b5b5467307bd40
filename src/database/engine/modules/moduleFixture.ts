import type { DatabaseBlock, Page, Workspace } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import { database, property, row } from "../databaseFixture.ts";
import type { ModuleNotes } from "./moduleNotes.ts";

/** Notes that everything may be seen of, for Ada. */
export const notesOf = (pages: Page[], rest: Partial<ModuleNotes & Workspace> = {}): ModuleNotes => ({
  workspace: workspace(pages, rest),
  people: [
    { id: "ada", name: "Ada" },
    { id: "ben", name: "Ben" },
  ],
  meId: "ada",
  notesUnlocked: true,
  ...rest,
});

/** Each database on a page of its own. */
export const notesWith = (...databases: DatabaseBlock[]): ModuleNotes =>
  notesOf(databases.map((block) => page(`page_${block.id}`, [block])));

/** Tasks with a name, a date and whatever else is named in a row: "Dentist 2026-06-16 done". */
export function tasks(rows: readonly string[], rest: Partial<DatabaseBlock> = {}): DatabaseBlock {
  const columns = [
    property("Name", "text"),
    property("Date", "date"),
    property("Done", "checkbox"),
    property("Repeat", "select", { options: ["Weekly", "Monthly", "Once"] }),
    property("Stage", "status", { options: ["Not started", "In progress", "Done"] }),
    property("Hours", "number"),
    property("Who", "person"),
  ];
  const made = rows.map((text, place) => {
    const [name = "", date = "", ...words] = text.split(" ");
    const cells = Object.fromEntries(
      words.map((word) => {
        const [id = "", value = ""] = word.split("=");
        return [id, id === "hours" ? Number(value) : value === "" ? true : value.replace("_", " ")];
      }),
    );
    return row(`r${place}`, { name, date, ...cells });
  });
  return database("tasks", columns, made, rest);
}
