import { describe, expect, test } from "vitest";
import { page } from "../../../../model/workspaceFixture.ts";
import { database, property, row } from "../../databaseFixture.ts";
import type { ModuleConfig, ModuleKind } from "../moduleConfig.ts";
import { notesOf, tasks } from "../moduleFixture.ts";
import { candidateDatabases } from "./candidateDatabases.ts";
import { changeModuleKind, connectDatabase } from "./connectDatabase.ts";
import { guessRoles } from "./moduleRoles.ts";
import { moduleBlockText, moduleSourceTitle } from "./sourceTitle.ts";

const dated = tasks(["A 2026-06-15"]);
const plain = database("plain", [property("Name", "text"), property("When", "date")], [row("1"), row("2")]);
const secret = { ...tasks([]), id: "secret", title: "Secret" };
const notes = notesOf([
  page("a", [dated], { updatedAt: 5 }),
  page("b", [plain], { updatedAt: 9 }),
  page("c", [secret], { passwordLocked: true, updatedAt: 20 }),
]);
const closed = { ...notes, notesUnlocked: false };

test.each<[ModuleKind, string[]]>([
  ["countdown", ['plain has "When"', 'tasks has "Date"']],
  ["habits", ['tasks has "Date"', "plain: no checkbox or status"]],
  ["breakdown", ['tasks has "Repeat"', "plain: no select, status or person"]],
  ["number", ["plain 2 rows", "tasks 1 row"]],
  ["clock", []],
])("a %s is offered %j", (kind, expected) => {
  const offered = candidateDatabases(closed, kind);
  expect(offered.map(({ title, ok, reason }) => `${title}${ok ? "" : ":"} ${reason}`)).toEqual(expected);
});

test("with the notes password its databases are offered, too", () => {
  expect(candidateDatabases(notes, "countdown")[0]).toMatchObject({ databaseId: "secret", pageTitle: "c" });
});

test("roles are guessed from the types and options of properties", () => {
  expect(guessRoles(dated)).toEqual({
    ...{ name: "name", date: "date", done: "done", repeat: "repeat" },
    ...{ value: "hours", group: "repeat" },
  });
  const priority = property("P", "select", { options: ["Daily", "Weekly", "High", "Low"] });
  const repeat = property("R", "select", { options: ["Daily", "Weekly"] });
  const stage = property("Stage", "status");
  expect(guessRoles(database("d", [priority, stage], []))).toEqual({ name: "p", group: "p", done: "stage" });
  expect(guessRoles(database("d", [priority, repeat], []))).toMatchObject({ repeat: "r" });
});

describe("connecting", () => {
  test("replaces the source and its roles, and keeps the rest", () => {
    const before: ModuleConfig = {
      module: "number",
      title: "Mine",
      source: { kind: "database", databaseId: "plain", rows: "as-shown" },
      roles: { name: "x" },
      options: { compare: "week" },
    };
    expect(connectDatabase(before, dated)).toEqual({
      ...before,
      source: { kind: "database", databaseId: "tasks" },
      roles: guessRoles(dated),
      reduce: "sum",
    });
    expect(connectDatabase(before, plain).reduce).toBe("count");
  });

  test("leaves a chosen row with its database", () => {
    const before: ModuleConfig = {
      module: "spotlight",
      narrow: { pinned: ["1"] },
      options: { pick: "pinned", props: [] },
    };
    expect(connectDatabase(before, plain)).toMatchObject(before);
    expect(connectDatabase(before, dated)).toMatchObject({ narrow: {}, options: { props: [] } });
    expect(connectDatabase(before, dated).options).not.toHaveProperty("pick");
  });

  test("adds a database to an agenda, once", () => {
    const one = connectDatabase({ module: "agenda" }, dated);
    const two = connectDatabase(one, plain);
    const again = connectDatabase(two, dated);
    const ids = ({ source }: ModuleConfig) =>
      source?.kind === "databases" && source.items.map(({ databaseId, dateId }) => `${databaseId} ${dateId}`);
    expect([one, two, again].map(ids)).toEqual([
      ["tasks date"],
      ["tasks date", "plain when"],
      ["plain when", "tasks date"],
    ]);
    expect(two.roles).toEqual({ repeat: "repeat" });
  });
});

describe("another kind", () => {
  const countdown: ModuleConfig = {
    ...connectDatabase({ module: "countdown", title: "Bills", reduce: "each" }, dated),
    source: { kind: "database", databaseId: "tasks", rows: { viewId: "v" } },
  };

  test("a countdown becomes an agenda and comes back", () => {
    const agenda = changeModuleKind(countdown, "agenda", dated);
    expect(agenda).toEqual({
      module: "agenda",
      title: "Bills",
      source: {
        kind: "databases",
        items: [{ databaseId: "tasks", dateId: "date", doneId: "done", rows: { viewId: "v" } }],
      },
      roles: { repeat: "repeat" },
    });
    const { reduce: _each, ...rest } = countdown;
    const roles = { name: "name", date: "date", done: "done", repeat: "repeat" };
    expect(changeModuleKind(agenda, "countdown", dated)).toEqual({ ...rest, roles });
  });

  test("an agenda becomes a countdown without the row that it had of another database", () => {
    const agenda: ModuleConfig = {
      module: "agenda",
      source: { kind: "databases", items: [{ databaseId: "tasks", dateId: "date" }] },
      narrow: { pinned: ["elsewhere"] },
    };
    expect(changeModuleKind(agenda, "countdown", dated).narrow).toEqual({});
  });

  test("a number and a progress keep their rows", () => {
    const number = connectDatabase({ module: "number" }, dated);
    const progress = changeModuleKind({ ...number, roles: { value: "hours" } }, "progress", dated);
    expect(progress).toEqual({
      module: "progress",
      source: number.source,
      roles: { value: "hours", done: "done" },
    });
    expect(changeModuleKind(progress, "number", dated)).toMatchObject({ module: "number", reduce: "sum" });
    expect(changeModuleKind({ ...progress, roles: {} }, "number").reduce).toBe("count");
  });
});

test.each<[Partial<ModuleConfig>, string, string]>([
  [{}, "", "Number"],
  [{ source: { kind: "database", databaseId: "tasks" } }, "tasks", "Number · tasks"],
  [{ source: { kind: "database", databaseId: "gone" } }, "", "Number"],
  [{ source: { kind: "todos", pageId: "b" } }, "b", "Number · b"],
  [
    {
      source: {
        kind: "databases",
        items: [
          { databaseId: "tasks", dateId: "" },
          { databaseId: "plain", dateId: "" },
        ],
      },
    },
    "tasks, plain",
    "Number · tasks, plain",
  ],
  // The text of a block can be read without the notes password.
  [{ source: { kind: "database", databaseId: "secret" } }, "Secret", "Number"],
  [{ source: { kind: "todos", pageId: "c" } }, "c", "Number"],
  [{ title: "Sales" }, "", "Number · Sales"],
  [{ title: "Number" }, "", "Number"],
])("the source of %j is called %j, and its text is %j", (rest, title, text) => {
  const config: ModuleConfig = { module: "number", ...rest };
  expect(moduleSourceTitle(config, notes)).toBe(title);
  expect(moduleBlockText(config, notes, "Number")).toBe(text);
  expect(moduleBlockText({ ...config, title: "" }, null, "Number")).toBe("Number");
});
