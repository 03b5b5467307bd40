import { expect, test, vi } from "vitest";
import { listAttachments } from "../../model/fileCells.ts";
import { newId } from "../../model/ids.ts";
import { fileRef, isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { Block } from "../../model/records.ts";
import { page, workspace } from "../../model/testWorkspaces.ts";
import { fetchCloudMediaToDevice } from "./cloudTurnOff.ts";

const ref = (digit: string) => fileRef(digit.repeat(64));
type FileBlock = Extract<Block, { type: "file" }>;
const fileBlock = (file: Pick<FileBlock, "fileId" | "ref" | "name" | "size">) =>
  ({ id: newId("block"), type: "file", content: "", accept: "any", ...file }) as FileBlock;
const notes = workspace([
  { ...page("Trip", [fileBlock({ fileId: "", ref: ref("b"), name: "plan.pdf", size: 4 })]), cover: ref("a") },
  page("Copy", [fileBlock({ fileId: "", ref: ref("b"), name: "plan.pdf", size: 4 })]),
  page("Kept", [fileBlock({ fileId: "here", ref: ref("c"), name: "kept.pdf", size: 5 })]),
]);

test("what only the cloud holds comes to the device before the cloud copy goes", async () => {
  const files = {
    blob: vi.fn(async () => new Blob(["sea"], { type: "image/png" })),
    downloadAttachment: vi.fn(async () => new Blob(["plan"])),
  };
  const local = {
    readFile: async () => new ArrayBuffer(5),
    cacheFile: async () => ({ ok: true, fileId: "fetched" }),
  };
  const next = (await fetchCloudMediaToDevice(notes, files, local))(notes);
  expect(collectWorkspaceMedia(next, isFileRef)).toEqual([]);
  expect(next.pages.Trip?.cover).toMatch(/^data:image\/png;base64,/);
  expect(listAttachments(next.pages)).toEqual([
    { fileId: "fetched", name: "plan.pdf", size: 4 },
    { fileId: "fetched", name: "plan.pdf", size: 4 },
    { fileId: "here", name: "kept.pdf", size: 5 },
  ]);
  expect(files.downloadAttachment).toHaveBeenCalledOnce();

  files.blob.mockRejectedValue(new Error("offline"));
  await expect(fetchCloudMediaToDevice(notes, files, local)).rejects.toThrow("cloud sync was not turned off");
});
