import { afterAll, beforeAll, expect, test } from "vitest";
import { maxDocumentLength } from "../../src/api/contract/limits.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import { applyPatch, type Patch } from "../../src/model/merge/patch.ts";
import { changePageBlocks } from "../../src/model/operations/changePages.ts";
import type { Page, Workspace } from "../../src/model/records.ts";
import { page, storedPage, storePages } from "../integrations/integrationFixture.ts";
import { startTeamServer, type TeamServer, testPull, testTeamId } from "../sync/teamFixture.ts";
import { changeDocuments } from "./changeDocuments.ts";
import { changeWorkspace, readableSource } from "./changeWorkspace.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

const options = { userId: "usr_member", checkAgain: () => {} };
const write = <Result>(change: (workspace: Workspace) => readonly [Workspace, Result]) => {
  const source = readableSource(server.context, { id: testTeamId, name: "Seed" });
  return changeWorkspace(server.context, source, change, options);
};
const append = (workspace: Workspace, id: string, text: string): Workspace =>
  changePageBlocks(workspace, id, (blocks) => [...blocks, createBlock("paragraph", text)])[0];
const textsOf = ({ blocks }: Page) => blocks.map((block) => ("content" in block ? block.content : ""));

test("a change gives up when somebody is faster every time", async () => {
  storePages(server, [page("busy")]);
  let version = 1;
  const late = write((workspace) => {
    storePages(server, [page("busy")], version++);
    return [append(workspace, "busy", "never"), null];
  });
  await expect(late).rejects.toThrow("busy");
});

test("whoever writes meanwhile is not written over: the change is made again on the newest", async () => {
  storePages(server, [page("a"), page("b")]);
  const seen: number[] = [];
  const count = await write((workspace) => {
    // Somebody is faster, once.
    if (seen.length === 0)
      storePages(server, [page("b", { blocks: [createBlock("paragraph", "theirs")] })], 1);
    seen.push(workspace.pages.b?.blocks.length ?? -1);
    return [append(append(workspace, "a", "mine"), "b", "mine"), seen.length];
  });
  expect([count, seen]).toEqual([2, [0, 1]]);
  expect([textsOf(storedPage(server, "a")), textsOf(storedPage(server, "b"))]).toEqual([
    ["mine"],
    ["theirs", "mine"],
  ]);
});

test("of several documents all are stored or none", async () => {
  const before = storedPage(server, "a");
  const large = "x".repeat(maxDocumentLength);
  await expect(
    write((workspace) => [append(append(workspace, "a", "more"), "b", large), null]),
  ).rejects.toThrow("too_large");
  expect(storedPage(server, "a")).toEqual(before);

  const lost = { ...options, checkAgain: () => expect.unreachable("the right to write") };
  const change = async () => ({
    documents: [{ kind: "page" as const, id: "new", version: 0, page: page("new") }],
    result: null,
  });
  await expect(changeDocuments(server.context, testTeamId, change, lost)).rejects.toThrow("right to write");
  expect(storedPage(server, "new")).toBeNull();
});

test("of a large page devices fetch only what changed", async () => {
  const blocks = Array.from({ length: 1000 }, (_, index) =>
    createBlock("paragraph", `${index} ${"text ".repeat(20)}`),
  );
  const large = page("large", { blocks });
  storePages(server, [large]);
  const { cursor } = testPull(server.context.db);
  await write((workspace) => [append(workspace, "large", "the end"), null]);
  const [doc] = testPull(server.context.db, cursor, true).docs;
  expect(doc?.data).toBeNull();
  const patched = doc?.patches?.reduce<unknown>(
    (before, [, patch]) => applyPatch(before, patch as Patch),
    large,
  );
  expect(patched).toEqual(storedPage(server, "large"));
  expect(textsOf(patched as Page).at(-1)).toBe("the end");
});

test("a page whose last link goes away goes into the trash as a document", async () => {
  const link = { id: "link", type: "page" as const, pageId: "child" };
  storePages(server, [page("parent", { blocks: [link] }), page("child", { parentId: "parent" })]);
  await write((workspace) => [changePageBlocks(workspace, "parent", () => [])[0], null]);
  const trashed = testPull(server.context.db).docs.find(({ id }) => id === "child");
  expect(trashed).toMatchObject({ deleted: true, data: { title: "child", trashed: { rootIndex: 0 } } });
});
