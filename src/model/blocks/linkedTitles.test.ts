/*
 * Checks that cells linking to rows of another database read as the titles of those rows, that the
 * list made before comes back while the target is unchanged, and that a locked page tells nothing.
 * Two of the tests go through `read`, which indexes the home page together with whatever clients
 * page it is given.
 */
import { expect, test } from "vitest";
import { createDatabase } from "../constructors.ts";
import { indexDatabases } from "../databaseIndex.ts";
import type { Block, Page } from "../records.ts";
import { page, paragraph } from "../workspaceFixture.ts";
import { withLinkedTitles } from "./linkedTitles.ts";
import { blocksToPlainText } from "./plainText.ts";

const name = { id: "name", name: "Name", type: "text" as const };
const clientsNamed = (title: string) =>
  createDatabase("Clients", [name], "table", {
    id: "clients",
    rows: [{ id: "row_1", cells: { name: title } }],
  });
/**
 * The id "row_gone" belongs to no client, so it has to drop out of the joined titles without
 * leaving a comma behind.
 */
const projects = createDatabase("Projects", [], "table", {
  columns: [name, { id: "client", name: "Client", type: "relation", relationDatabaseId: "clients" }],
  rows: [{ id: "r", cells: { name: "Rebrand", client: ["row_1", "row_gone"] } }],
});
const blocks: Block[] = [paragraph("p", "Work"), projects];
const read = (clients: Page) =>
  withLinkedTitles(blocks, indexDatabases({ home: page("home", blocks), clients }));

test("cells that link to rows are read by the titles of these, as they are by now", () => {
  const clients = page("clients", [clientsNamed("Kestrel")]);
  const first = read(clients);
  expect(blocksToPlainText(first)).toEqual(["Work", "Projects", "Rebrand · Kestrel"]);
  // The page is a new object, but the Clients block in it is the same, and that has to be enough
  // for reuse.
  expect(read({ ...clients, blocks: [...clients.blocks, paragraph("q", "More")] })).toBe(first);
  expect(blocksToPlainText(read(page("clients", [clientsNamed("Osprey")])))).toContain("Rebrand · Osprey");
});

test("rows behind the notes password tell no titles", () => {
  const clients = page("clients", [clientsNamed("Kestrel")], { passwordLocked: true });
  expect(blocksToPlainText(read(clients))).toEqual(["Work", "Projects", "Rebrand"]);
});

test("blocks without such cells stay the very same", () => {
  const plain = [paragraph("p", "Words"), clientsNamed("Kestrel")];
  // Without relation columns there is nothing to look up, so an empty index will do.
  expect(withLinkedTitles(plain, new Map())).toBe(plain);
});
