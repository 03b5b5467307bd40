/*
 * Runs the extended tools against notes held in memory and checks both the answers and the
 * workspace left behind. Each test starts from its own open(), so changes in one are not seen by
 * another. Calls go straight to the tool caller, without the message layer, so a refusal arrives
 * here as a thrown error.
 */
import { expect, test } from "vitest";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import type { Block } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { extendedMcpTools } from "./extendedMcpTools.ts";
import { mcpToolCaller } from "./openWorkspaceServer.ts";
import { OpenNotes } from "./toolFixture.ts";

/**
 * The database stands second on "home", after a paragraph, which is why its rows are later looked
 * for in blocks[1].
 */
function open() {
  const tasks = database("tasks", [property("Name", "text")], [row("r", { name: "Paint" })]);
  const view = {
    id: "v",
    type: "view",
    databaseId: "tasks",
    layout: { id: "l", name: "Open", view: "board" },
  };
  const tile = { id: "m", type: "addon", addon: "modules", kind: "module", text: "Next", data: {} };
  const notes = new OpenNotes(
    workspace([
      page("home", [paragraph("a"), tasks]),
      page("board", [view, tile] as Block[]),
      page("secret", [paragraph("s")], { passwordLocked: true }),
    ]),
  );
  return { notes, call: mcpToolCaller(notes, extendedMcpTools) };
}

test("an app changes the notes at once, and is answered what was made", () => {
  const { notes, call } = open();
  // The row is stored as "Paint", so this also covers that titles match whatever their case. The
  // property goes by its name "Name", while the cell lies under the key "name".
  const rows = [{ title: "paint", set: { Name: "Draw" } }];
  expect(call("update_rows", { database: "tasks", rows })).toEqual({
    ok: true,
    pageId: "home",
    made: [expect.stringContaining("Draw")],
  });
  expect(notes.workspace.pages.home?.blocks[1]).toMatchObject({ rows: [{ cells: { name: "Draw" } }] });
  const made = call("build_workspace", { title: "Trips", databases: [] });
  expect(made).toMatchObject({ ok: true, pageId: notes.workspace.rootPageIds.at(-1) });
});

test("pages are read with what their tiles show, rows and plain pages without", () => {
  const { call } = open();
  expect(call("fetch", { id: "norvi://page/board" })).toMatchObject({
    views: [
      { name: "Open", view: "board", database: "tasks" },
      { name: "Next", shows: "not set up" },
    ],
  });
  // "r" is a row, for which findPage gives no page, so nothing can be listed. The key is left out
  // then, not answered as an empty list.
  for (const id of ["home", "r"]) expect(call("fetch", { id })).not.toHaveProperty("views");
});

test("what cannot be done changes nothing, and says why", () => {
  const { notes, call } = open();
  // Compared by identity at the end: even an equal copy put in its place would fail.
  const before = notes.workspace;
  const property = { name: "Of", type: "relation", relation: { database: "nowhere" } };
  // Each entry holds a tool, its arguments and a part of the expected message. toThrow looks for
  // that part anywhere in the message, so "Not built: " alone is enough for the locked page.
  const refused: [string, Record<string, unknown>, string][] = [
    ["build_workspace", { title: "A" }, "Give databases as a non-empty array of objects."],
    [
      "build_workspace",
      {
        title: "A",
        databases: [{ key: "a", title: "A", properties: [{ name: "Name", type: "text" }, property] }],
      },
      'Not built: There is no database "nowhere".',
    ],
    ["edit_page", { id: "secret", title: "Mine" }, "Not built: "],
    [
      "edit_page",
      { id: "home", cover: "HTTPS://a.example/b.png" },
      "Covers from links can't be set from AI apps yet.",
    ],
    [
      "update_rows",
      { database: "tasks", rows: [{ title: "Paint", set: { _cover: "http://a.example" } }] },
      "Covers from links can't be set from AI apps yet.",
    ],
    ["undo_last_change", {}, "Unknown tool undo_last_change"],
  ];
  for (const [name, args, message] of refused) expect(() => call(name, args)).toThrow(message);
  // Set only after the loop, so that the refusals above come from their own causes. list_databases
  // still answers below, because it carries the read-only hint.
  notes.readOnly = true;
  expect(() => call("delete_rows", { database: "tasks", all: true })).toThrow(
    "This workspace is read-only right now.",
  );
  expect(notes.workspace).toBe(before);
  expect(call("list_databases", {})).toMatchObject({ databases: [{ id: "tasks" }] });

  notes.readOnly = false;
  const cover = "https://images.unsplash.com/photo-1";
  call("edit_page", { id: "home", cover });
  expect(notes.workspace.pages.home?.cover).toBe(cover);
  // An empty cover is no web link, so it passes the check for links and clears the picture.
  call("edit_page", { id: "home", cover: "" });
  expect(notes.workspace.pages.home?.cover).toBeFalsy();
});
