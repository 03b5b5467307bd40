import { expect, test } from "vitest";
import { unreachable } from "../../api/apiError.ts";
import type { Workspace } from "../../model/records.ts";
import { page } from "../../model/workspaceFixture.ts";
import { registerOpenWorkspace } from "../../store/workspace/handOvers.ts";
import { sendLostFiles } from "./lostFiles.ts";

const refTo = (sign: string) => `norvi-file:${sign.repeat(64)}`;

test("a restored server gets the files again that this device still has, also after it was busy", async () => {
  const kept = new Set(["a".repeat(64)]);
  const cover = (id: string, sign: string) => page(id, [], { cover: refTo(sign) });
  const pages = { known: cover("known", "a"), here: cover("here", "b"), gone: cover("gone", "c") };
  let workspace = { pages, trash: [], rootPageIds: [] } as unknown as Workspace;
  let isBusy = true;
  const api = {
    post: async (_path: string, body?: unknown) => {
      if (isBusy) {
        isBusy = false;
        throw unreachable();
      }
      return { lost: (body as { hashes: string[] }).hashes.filter((hash) => !kept.has(hash)) };
    },
  };
  const files = {
    blob: async (ref: string) => {
      if (ref !== refTo("b")) throw new Error("not here");
      return new Blob(["picture"], { type: "image/png" });
    },
    // Sealed anew, the same picture has another name.
    uploadPicture: async () => {
      kept.add("d".repeat(64));
      return refTo("d");
    },
  };
  const close = registerOpenWorkspace({
    teamId: "team",
    workspace: () => workspace,
    synced: () => true,
    files: () => files as never,
    apply: (change) => {
      workspace = change(workspace);
    },
    unsent: () => [],
    saveNow: async () => {},
  });
  // The next start goes on.
  expect(await sendLostFiles({ api, teamId: "team" }, [0])).toBe(false);
  expect(await sendLostFiles({ api, teamId: "team" }, [0, 0])).toBe(true);
  close();
  expect(Object.values(workspace.pages).map((one) => one.cover)).toEqual(["a", "d", "c"].map(refTo));
  expect(workspace.pages.known).toBe(pages.known);
});
