/*
 * Starts a server for an encrypted workspace, stores pages that are gzipped and then sealed under
 * one key, and reads them back through `sealedSource`. The ids of the pages it answers show which
 * ones opened.
 */
import { gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { documentSealLabel, maxDocumentLength } from "../../src/api/contract/limits.ts";
import { encryptText, exportNotesKey, importNotesKey } from "../../src/api/sealing.ts";
import { startTeamServer, type TeamServer, testPage, testPush, testTeamId } from "../sync/teamFixture.ts";
import { sealedSource } from "./sealedSource.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer({ encrypted: true });
});
afterAll(() => server.stop());

test("a packed page that unpacks to more than any page has is left out", async () => {
  const key = await importNotesKey(crypto.getRandomValues(new Uint8Array(32)));
  const store = async (id: string, text: string) => {
    const packed = new Uint8Array(gzipSync(text)).buffer;
    const enc = await encryptText(key, packed, documentSealLabel(testTeamId, "page", id));
    const page = { id, parentId: null, title: "", blocks: [], enc };
    testPush(server.context.db, [{ kind: "page", id, baseVersion: 0, page }]);
  };
  await store("small", JSON.stringify(testPage("small", "hello")));
  // The title alone has as many bytes as a text may unpack to, and the JSON around it goes beyond
  // that. Unpacking fails for this page alone, and the reading goes on without it.
  await store("bomb", JSON.stringify({ ...testPage("bomb"), title: "0".repeat(3 * maxDocumentLength) }));
  const team = { id: testTeamId, name: "Seed" };
  const source = await sealedSource(server.context, team, await exportNotesKey(key));
  expect(Object.keys((await source.read()).pages)).toEqual(["small"]);
  const other = await sealedSource(server.context, team, Buffer.alloc(32).toString("base64"));
  // Seals were found but none opened, so the reading fails instead of answering an empty
  // workspace.
  await expect(other.read()).rejects.toThrow();
});
