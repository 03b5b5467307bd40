/*
 * Mounts components in a real page over a TeamFileStore with a few fake server answers, and judges
 * them by the DOM and the calls made. The store reaches PageIcon and the attachments hook through
 * FileStoreContext. Root and element are new for each test, and renders run inside act. Downloads
 * and uploads settle later, so their results are polled for.
 */
import { act, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ServerClient } from "../../api/serverClient.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { FileStoreContext } from "./fileStoreContext.ts";
import { TeamFileStore } from "./teamFileStore.ts";
import { useFileAttachments } from "./useFileAttachments.ts";

const ref = `norvi-file:${"0a".repeat(32)}`;
let root: Root;
let element: HTMLElement;

beforeEach(() => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  element = document.body.appendChild(document.createElement("div"));
  root = createRoot(element);
});
afterEach(() => {
  act(() => root.unmount());
  element.remove();
  vi.unstubAllGlobals();
});

let attachments: ReturnType<typeof useFileAttachments> | undefined;
/**
 * Each render replaces `attachments`, so read it afresh after a state change. The text reads
 * busy|error|in hand, so "||" means idle, without an error or a waiting recording.
 */
function Recorder() {
  attachments = useFileAttachments();
  return <p>{`${attachments.busy}|${attachments.error}|${attachments.unsaved ? "in hand" : ""}`}</p>;
}

/**
 * A test gives just the methods its path calls. Without a key the store takes the server's hash
 * unchecked, so made-up hashes work.
 */
const server = (answers: Partial<ServerClient>) => new TeamFileStore(answers as ServerClient, "t1");

test("icons that show one stored picture share a download, and let it go when they leave", async () => {
  const downloadFile = vi.fn(async () => new Blob(["picture"], { type: "image/png" }));
  const files = server({ downloadFile });
  const release = vi.spyOn(files, "release");
  const retain = vi.spyOn(files, "retain");
  const show = (icons: string[]) =>
    act(async () =>
      root.render(
        <StrictMode>
          <FileStoreContext value={files}>
            {icons.map((icon, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same icon stands here twice
              <PageIcon key={index} icon={icon} size={20} />
            ))}
          </FileStoreContext>
        </StrictMode>,
      ),
    );
  await show([ref, ref, "🌱", "norvi-art:met-11321-the-sea", ""]);
  await vi.waitFor(() => expect(element.querySelectorAll("img[src^='blob:']")).toHaveLength(2));
  // Later loads find the entry's pending promise or its loaded address, so two icons cost one
  // download.
  expect(downloadFile).toHaveBeenCalledOnce();
  expect(element.textContent).toBe("🌱n");
  expect(element.querySelectorAll("svg[aria-hidden='true']")).toHaveLength(1);
  await show(["🌱"]);
  expect(release.mock.calls.length).toBe(retain.mock.calls.length);
});

test.each([
  ["👩‍👩‍👧‍👦", "👩‍👩‍👧‍👦"],
  ["AB", "AB"],
  ["Project management", "P"],
])("the icon %s is shown as %s", (icon, shown) => {
  act(() => root.render(<PageIcon icon={icon} />));
  expect(element.textContent).toBe(shown);
});

test("a recording that nothing can keep waits for another try", async () => {
  const uploadAttachment = vi
    .fn<ServerClient["uploadAttachment"]>()
    .mockRejectedValueOnce(new Error("The workspace's storage is full."))
    .mockResolvedValue({ file: { hash: ref.slice(-64) } });
  const attached = vi.fn();
  await act(async () =>
    root.render(
      <FileStoreContext value={server({ uploadAttachment })}>
        <Recorder />
      </FileStoreContext>,
    ),
  );
  // 7 MiB is above the 6 MiB that may go inside a note, so the failed upload ends in
  // `UnsavedRecording` instead of a data URL.
  const recording = new Blob([new Uint8Array(7 * 1024 * 1024)], { type: "audio/webm" });
  // The answer is a plain true, given before the upload has settled.
  await act(async () => expect(attachments?.keep(recording, "Voice note.webm", attached)).toBe(true));
  await vi.waitFor(() => expect(element.textContent).toBe("|The workspace's storage is full.|in hand"));
  expect(attached).not.toHaveBeenCalled();

  await act(async () => attachments?.unsaved?.retry());
  await vi.waitFor(() => expect(element.textContent).toBe("||"));
  expect(attached).toHaveBeenCalledExactlyOnceWith({
    fileId: "",
    ref,
    name: "Voice note.webm",
    size: recording.size,
  });
});
