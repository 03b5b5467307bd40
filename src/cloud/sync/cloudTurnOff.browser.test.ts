/*
 * Checks that turning off cloud sync first brings pictures and attachments to the device, and
 * drops the references to them only once the cloud copy is known to be gone. Fake cloud files and
 * a fake bridge serve the fetching, while a registered handle plays the open workspace and changes
 * during the first download. The deletion is then made to succeed, fail or lose its answer.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { listAttachments } from "../../model/fileCells.ts";
import { newId } from "../../model/ids.ts";
import { fileRef, isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { Block } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { registerOpenWorkspace } from "../../store/workspace/handOvers.ts";
import { FetchedMedia, turnOffCloudSync } from "./cloudTurnOff.ts";

const ref = (digit: string) => fileRef(digit.repeat(64));
type FileBlock = Extract<Block, { type: "file" }>;
const fileBlock = (file: Pick<FileBlock, "fileId" | "ref" | "name" | "size">) =>
  ({ id: newId("block"), type: "file", content: "", accept: "any", ...file }) as FileBlock;
/**
 * Trip and Copy hold the same attachment without a device file, so one download must serve both.
 * Kept has a device id and needs none.
 */
const notes = workspace([
  { ...page("Trip", [fileBlock({ fileId: "", ref: ref("b"), name: "plan.pdf", size: 4 })]), cover: ref("a") },
  page("Copy", [fileBlock({ fileId: "", ref: ref("b"), name: "plan.pdf", size: 4 })]),
  page("Kept", [fileBlock({ fileId: "here", ref: ref("c"), name: "kept.pdf", size: 5 })]),
]);

/**
 * `readFile` finds every id it is asked for, so a block with the id "here" counts as present;
 * whatever is cached gets the id "fetched".
 */
const local = {
  readFile: async () => new ArrayBuffer(5),
  cacheFile: async () => ({ ok: true, fileId: "fetched" }),
};
const cloudFiles = () => ({
  blob: vi.fn(async () => new Blob(["sea"], { type: "image/png" })),
  downloadAttachment: vi.fn(async () => new Blob(["plan"])),
});

test("what only the cloud holds comes to the device, each thing once", async () => {
  const files = cloudFiles();
  const media = new FetchedMedia();
  expect(await media.fetch(notes, files, local)).toBe(true);
  // The second round finds everything in the maps of the first and answers false, which is what
  // ends the loop in `turnOffCloudSync`.
  expect(await media.fetch(notes, files, local)).toBe(false);
  const next = media.putInto(notes);
  expect(collectWorkspaceMedia(next, isFileRef)).toEqual([]);
  expect(next.pages.Trip?.cover).toMatch(/^data:image\/png;base64,/);
  expect(listAttachments(next.pages)).toEqual([
    { fileId: "fetched", name: "plan.pdf", size: 4 },
    { fileId: "fetched", name: "plan.pdf", size: 4 },
    { fileId: "here", name: "kept.pdf", size: 5 },
  ]);
  expect(files.downloadAttachment).toHaveBeenCalledOnce();

  // A new instance is needed: the one above already has the picture and would not ask for it
  // again.
  files.blob.mockRejectedValue(new Error("offline"));
  await expect(new FetchedMedia().fetch(notes, files, local)).rejects.toThrow(
    "cloud sync was not turned off",
  );
});

const gone = new ApiError(404, "Gone", "no_team");
const team = { id: "team_1", name: "Notes" } as TeamRecord;

/** The open workspace, in which a cover is added while the first pictures are being fetched. */
function openNotes() {
  let open = notes;
  const files = cloudFiles();
  // The late cover appears after the first round has listed its pictures, so only a second round
  // can find it.
  files.blob.mockImplementationOnce(async () => {
    open = { ...open, pages: { ...open.pages, Late: { ...page("Late"), cover: ref("d") } } };
    return new Blob(["sea"], { type: "image/png" });
  });
  const saveNow = vi.fn(async () => {});
  const close = registerOpenWorkspace({
    teamId: team.id,
    // Read anew for each round; a fixed value would hide the late page.
    workspace: () => open,
    synced: () => true,
    files: () => files as unknown as TeamFileStore,
    apply: (change) => {
      open = change(open);
    },
    unsent: () => [],
    saveNow,
  });
  onTestFinished(close);
  return { refs: () => collectWorkspaceMedia(open, isFileRef), saveNow };
}

// The list holds the answers to the questions that follow a lost deletion. In the last case the
// first question is unreachable too and the second says 404, which counts as deleted.
test.each([
  ["at once", async () => ({}), []],
  ["before this device asked", () => Promise.reject(gone), []],
  ["while the answer was lost", () => Promise.reject(unreachable()), [unreachable(), gone]],
])("the notes keep their pictures when the copy was deleted %s", async (_when, deleteTeam, answers) => {
  const open = openNotes();
  const ask = vi.fn(() => Promise.reject(answers.shift()));
  // Checked inside the callback, because the references must be replaced before anybody hears that
  // the copy is gone.
  const onGone = vi.fn(() => expect(open.refs()).toEqual([]));
  await turnOffCloudSync(team, { deleteTeam, team: ask }, local, onGone, [0, 0]);
  expect(onGone).toHaveBeenCalledOnce();
  expect(open.saveNow).toHaveBeenCalledOnce();
});

test("a copy that is still there stays in use", async () => {
  const open = openNotes();
  // The team still answers, so the asking stops and the first failure is thrown.
  const api = { deleteTeam: () => Promise.reject(unreachable()), team: async () => ({ team }) };
  const onGone = vi.fn();
  await expect(turnOffCloudSync(team, api, local, onGone, [0])).rejects.toThrow("Could not reach the server");
  expect(onGone).not.toHaveBeenCalled();
  // Both covers were fetched, yet still point to the cloud, as nothing is put in before the
  // deletion is certain.
  expect(open.refs()).toEqual([ref("a"), ref("d")]);
});
