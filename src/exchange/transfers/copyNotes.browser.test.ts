/*
 * Runs two steps by which notes reach people or places beyond their own workspace. The first test
 * gives `notesForOthers` a workspace that mixes open and locked things, then searches the copy as
 * JSON, so that a leak in an unexpected field shows up, too. The second runs `copyNotes` on an
 * in-memory server that holds sealed blobs by hash. Its order matters: it fails without a key,
 * succeeds once the key is remembered, and fails again when downloads start to throw.
 */
import { expect, test, vi } from "vitest";
import { ApiError, unreachable } from "../../api/apiError.ts";
import { fileSealLabel } from "../../api/contract/limits.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { encryptFileBlob, importNotesKey } from "../../api/sealing.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { rememberNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import { createColumn, createDatabase, createRow } from "../../model/constructors.ts";
import { notesForOthers } from "../../model/notesForOthers.ts";
import type { Block } from "../../model/records.ts";
import { pageMentionToken, rowMentionToken } from "../../model/text/mentionChips.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { blobSha256 } from "../../store/files/teamFileStore.ts";
import { copyNotes } from "./copyNotes.ts";

test("what the notes password hides and what lies in the trash stays out of a copy for others", () => {
  const tasks = createDatabase("Tasks", [createColumn("Name", "text")], "table");
  const [open, hidden] = [createRow(tasks, {}), createRow(tasks, {})];
  open.blocks = [paragraph("seen")];
  Object.assign(hidden, { passwordLocked: true, blocks: [paragraph("secret row")] });
  const link = (pageId: string) => ({ id: `link_${pageId}`, type: "page", pageId }) as Block;
  const sealed = createDatabase("Secret list", [createColumn("Name", "text")], "table");
  sealed.rows = [createRow(sealed, {})];
  const named = `${pageMentionToken("diary", "Secret diary")} ${rowMentionToken(sealed.rows[0]?.id ?? "", "Secret row")}`;
  const data = { source: { kind: "database", databaseId: sealed.id } };
  const tile = { id: "tile", type: "addon", addon: "modules", data, text: "Number · Secret list" } as Block;
  const said = { id: "c", authorId: "ann", authorName: "Ann", text: `See ${named}`, createdAt: 1 };
  const copy = notesForOthers(
    workspace(
      [
        page("home", [link("diary"), link("list"), tasks, tile, paragraph("ask", `Ask ${named}`)], {
          comments: [said],
        }),
        page("diary", [paragraph("secret"), sealed], { parentId: "home", passwordLocked: true }),
        page("below", [paragraph("secret below")], { parentId: "diary" }),
        page("list", [paragraph("milk")], { parentId: "home" }),
      ],
      {
        favorites: ["below", "list"],
        trash: [
          { page: page("old", [paragraph("secret trash")]), descendants: [], rootIndex: 0, trashedAt: 1 },
        ],
      },
    ),
  );
  // "below" has no lock of its own but lies under the locked "diary", so it has to go with it.
  expect(Object.keys(copy.pages)).toEqual(["home", "list"]);
  // Ignoring case, this catches the locked contents as well as names repeated outside them: in the
  // mentions, in the comment and in the text of the tile.
  expect(JSON.stringify(copy)).not.toMatch(/secret|link_diary|passwordLocked/i);
  // `named` holds two mentions and is used twice, in the comment on "home" and in its paragraph
  // "ask": 2 × 2 = 4.
  expect(JSON.stringify(copy).match(/\|Locked\]/g)).toHaveLength(4);
  expect(JSON.stringify(copy)).toMatch(/seen.*milk/);
  expect(copy.favorites).toEqual(["list"]);
});

test("pictures and files of sealed notes are opened and stored anew, and what is gone is counted", async () => {
  const key = await importNotesKey(new Uint8Array(32).fill(7));
  const seal = async (text: string) => {
    // The label carries the id of the team that owns the file, the same "mine" that `cloudTeam`
    // has below.
    const sealed = await encryptFileBlob(key, new Blob([text]), fileSealLabel("mine"));
    return { sealed, hash: await blobSha256(sealed) };
  };
  // Each hash is taken from the sealed bytes, so a reference in the old notes never equals one
  // made from the plain text.
  const [cover, plan] = [await seal("cover"), await seal("plan")];
  const held = new Map([cover, plan].map(({ sealed, hash }) => [hash, sealed]));
  const refOf = (hash: string) => `norvi-file:${hash}`;
  const sent: [string, string][] = [];
  let failure: ApiError | undefined;
  const keep = async (teamId: string, body: Blob) => {
    sent.push([teamId, await body.text()]);
    return { file: { hash: await blobSha256(body) } };
  };
  const api = {
    uploadFile: keep,
    uploadAttachment: keep,
    // `failure` is read at call time, so the loop at the end can switch the error without building
    // a new api.
    downloadFile: async (teamId: string, hash: string) => {
      if (failure) throw failure;
      const found = teamId === "mine" && held.get(hash);
      if (!found) throw new ApiError(404, "gone", "not_found");
      return found;
    },
  };
  const account = {
    api,
    user: { id: "ann" },
    cloudTeam: { id: "mine", encrypted: true } as TeamRecord,
  } as unknown as AccountContextValue;
  // The image points to a hash that `held` lacks. Its download ends in a 404, which counts as gone
  // and does not stop the copy.
  const notes = workspace([
    page(
      "trip",
      [
        { id: "f", type: "file", fileId: "", ref: refOf(plan.hash), name: "plan.pdf", size: 4 } as Block,
        { id: "i", type: "image", dataUrl: refOf("0".repeat(64)) } as Block,
      ],
      { cover: refOf(cover.hash) },
    ),
  ]);
  const onStep = vi.fn();
  // No key is remembered yet, so this fails before the first upload; the exact list in `sent`
  // further down would show it otherwise.
  await expect(copyNotes(notes, "new", account, onStep)).rejects.toThrow("Unlock your notes");

  await rememberNotesKey("ann", key);
  const copy = await copyNotes(notes, "new", account, onStep);
  expect(sent).toEqual([
    ["new", "cover"],
    ["new", "plan"],
  ]);
  // Of two pictures one was copied, and the one left is no data URL: waiting 0, missing 1 - 0 + 1
  // file - 1 copied = 1.
  expect(copy).toMatchObject({ waiting: 0, missing: 1 });
  const named = JSON.stringify(copy.workspace);
  for (const text of ["cover", "plan"]) expect(named).toContain(refOf(await blobSha256(new Blob([text]))));
  expect(named).not.toContain(cover.hash);

  // The loop assigns the outer `failure`, which `downloadFile` throws. Unlike the 404, these three
  // may pass, so the whole copy must fail instead of counting the files as missing.
  for (failure of [
    unreachable(),
    new ApiError(500, "Not now", "internal"),
    new ApiError(429, "Wait", "slow_down"),
  ])
    await expect(copyNotes(notes, "new", account, onStep)).rejects.toThrow(failure.message);
});
