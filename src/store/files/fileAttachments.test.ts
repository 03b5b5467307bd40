/*
 * Follows attachments between an in-memory desktop shell, a fake cloud and the note, including
 * what remains when one of them fails. `cloud` logs the references it is asked for, and `record`
 * gathers attached files and progress texts. Tests compare these logs, since a file may be
 * attached and the call still reject.
 */
import { expect, test } from "vitest";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import {
  type AttachedFile,
  chooseOnDesktop,
  type FilePlaces,
  keepRecording,
  openAttachment,
  readAttachment,
  revealAttachment,
  type StepText,
  UnsavedRecording,
} from "./fileAttachments.ts";
import type { TeamFileStore } from "./teamFileStore.ts";

const ref = `norvi-file:${"ab".repeat(32)}`;
const cloudFile = { fileId: "", ref, name: "Plan.PDF", size: 4 };

/** A cloud that holds one file, or is out of reach. */
function cloud(failure?: string) {
  const downloads: string[] = [];
  // Being async, it turns a failure into a rejected promise, as a lost connection would, and not
  // into an exception at the call.
  const answer = async <Value>(value: Value) => {
    if (failure !== undefined) throw new Error(failure);
    return value;
  };
  const files = {
    uploadAttachment: () => answer(ref),
    downloadAttachment: (asked: string) => {
      // Logged before the answer, so a download that fails would count as well.
      downloads.push(asked);
      return answer(new Blob(["plan"]));
    },
  } as unknown as TeamFileStore;
  return { files, downloads };
}

function record() {
  const attached: AttachedFile[] = [];
  const steps: StepText[] = [];
  return {
    attached,
    steps,
    // `push` returns the new length; `void` drops it so that the callback returns nothing.
    onAttach: (file: AttachedFile) => void attached.push(file),
    showStep: (text: StepText) => void steps.push(text),
  };
}

function desktopWithFile() {
  const desktop = memoryDesktop();
  const fileId = `file_${"0".repeat(32)}`;
  desktop.files.set(fileId, { name: "a.pdf", bytes: new ArrayBuffer(3) });
  desktop.answer("chooseFile", { fileId, name: "a.pdf", size: 3 });
  return { desktop, bridge: desktop.window(), fileId };
}

test("a chosen file is attached at once, and again with its cloud copy", async () => {
  const { bridge, fileId } = desktopWithFile();
  const { attached, steps, onAttach, showStep } = record();
  await chooseOnDesktop({ cloud: cloud().files, bridge }, "any", onAttach, showStep);
  const file = { fileId, name: "a.pdf", size: 3 };
  // `onAttach` runs twice for one file: first with the device copy alone, then with the same
  // `fileId` and the cloud `ref`. A caller has to treat the second call as an update.
  expect(attached).toEqual([file, { ...file, ref }]);
  expect(steps).toEqual(["Copying…", "Uploading…"]);
});

test("a failed upload leaves the file attached on this device", async () => {
  const { bridge, fileId } = desktopWithFile();
  const { attached, onAttach, showStep } = record();
  const choosing = chooseOnDesktop({ cloud: cloud("Offline.").files, bridge }, "any", onAttach, showStep);
  await expect(choosing).rejects.toThrow("Offline. The file is kept on this device only.");
  // Only the first of the two calls happened, so the file has no `ref`, and the error tells the
  // person where it is.
  expect(attached).toEqual([{ fileId, name: "a.pdf", size: 3 }]);
});

test("a cloud file is downloaded once, then opened from its copy, from another computer's id too", async () => {
  const desktop = memoryDesktop();
  const { files, downloads } = cloud();
  const places = { cloud: files, bridge: desktop.window() };
  // Revealing does not download: with no copy on this computer yet it rejects, and the log at the
  // end shows no request for it.
  await expect(revealAttachment(places, cloudFile)).rejects.toThrow("Open the file once");
  // This shell holds nothing under that id, so the file must be found by its `ref`. This is the
  // one call that downloads.
  await openAttachment(places, { ...cloudFile, fileId: "file_of_another_computer" }, () => {});
  await openAttachment(places, cloudFile, () => {});
  await revealAttachment(places, cloudFile);
  // Reading uses the copy too: two openings, one reveal and one read leave a single entry in
  // `downloads`.
  expect(await (await readAttachment(places, cloudFile)).text()).toBe("plan");
  expect(downloads).toEqual([ref]);
});

test("ids and references that other people made up reach neither shell nor server", async () => {
  const desktop = memoryDesktop();
  const { files, downloads } = cloud();
  const places = { cloud: files, bridge: desktop.window() };
  // Both values try to climb out of their place with "../", and neither has the form of a real id
  // or reference.
  const crafted = { fileId: "../../bin/sh", ref: "norvi-file:../../auth/me", name: "x", size: 1 };
  await expect(openAttachment(places, crafted, () => {})).rejects.toThrow("This file is not on this device.");
  await expect(readAttachment(places, crafted)).rejects.toThrow("only on the device that added it");
  await expect(revealAttachment(places, crafted)).rejects.toThrow();
  // Rejecting is not enough: both logs must be empty, which shows that the values were refused
  // before any call was made with them.
  expect([desktop.calls, downloads]).toEqual([[], []]);
});

test("a browser says so when it cannot have a file", async () => {
  // No bridge means no desktop shell, and here there is no cloud either, so neither the `fileId`
  // nor the valid `ref` leads to the file.
  const places: FilePlaces = { cloud: null, bridge: undefined };
  await expect(openAttachment(places, { ...cloudFile, fileId: "f" }, () => {})).rejects.toThrow(
    "This file is only on the device that added it.",
  );
});

test("a recording is never lost: device copy, else inside the note, else in the caller's hands", async () => {
  // Five bytes, which is the `size` expected below when the recording is put inside the note.
  const blob = new Blob(["sound"], { type: "audio/webm" });
  const { files } = cloud("Offline.");
  const onDevice = record();
  const bridge = memoryDesktop().window();
  await expect(
    keepRecording({ cloud: files, bridge }, blob, "v.webm", onDevice.onAttach, onDevice.showStep),
  ).rejects.toThrow("Offline. The recording is kept on this device only.");
  // The upload failed after the shell had stored the sound, so the attachment already has a device
  // id when the promise rejects.
  expect(onDevice.attached[0]?.fileId).toMatch(/^file_/);

  const inNote = record();
  // Without a shell the next place is the note itself: `fileId` stays empty and the sound travels
  // in `dataUrl`.
  const browser = { cloud: files, bridge: undefined };
  await expect(keepRecording(browser, blob, "v.webm", inNote.onAttach, inNote.showStep)).rejects.toThrow(
    "Offline. The recording is kept inside the note.",
  );
  expect(inNote.attached).toEqual([
    { fileId: "", name: "v.webm", size: 5, dataUrl: "data:audio/webm;base64,c291bmQ=" },
  ]);

  // 7 MiB, or 7,340,032 bytes, is too much to keep inside a note. With the cloud failing and no
  // shell, nothing is attached, and the error's own class lets the caller, who still has the blob,
  // tell this case from the others.
  const long = new Blob([new Uint8Array(7 * 1024 * 1024)]);
  const lost = record();
  await expect(keepRecording(browser, long, "v.webm", lost.onAttach, lost.showStep)).rejects.toThrow(
    UnsavedRecording,
  );
  expect(lost.attached).toEqual([]);
});
