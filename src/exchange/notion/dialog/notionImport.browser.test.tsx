/*
 * Runs the whole dialog in a real browser, from the choice of a file to the report, with stores
 * that answer at once or not at all. `open` renders it and hands back the spies and what the run
 * was given; `pick` and `button` act as a user would. Archives are packed in memory, so the real
 * check and the real import work on them. The last test renders `DoneStep` alone, with a result
 * made by hand.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { type PackedEntry, packArchive } from "../archive/archiveFixture.ts";
import type { ImportResult } from "../importTypes.ts";
import type { ImportStores } from "../run/importStores.ts";
import type { OnWait } from "../run/uploadWithRetry.ts";
import { sampleExport } from "../sampleExportFixture.ts";
import { DoneStep } from "./DoneStep.tsx";
import { NotionImportDialog } from "./NotionImportDialog.tsx";

let root: Root;
beforeEach(() => {
  const host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
});
// Unmounting also aborts a run that a test left open.
afterEach(() => root.unmount());

type Store = ImportStores["image"]["store"];

/**
 * By default a picture is stored at once under a small data URL. A test can pass a store that does
 * not answer, to hold the run where it is.
 */
function open(store: Store = async () => "data:image/png;base64,aA==") {
  const [onImported, onClose] = [vi.fn<(result: ImportResult) => void>(), vi.fn()];
  // Filled when the dialog calls `makeStores`, so it is empty until Import is pressed. A second
  // run overwrites the signal and `onWait` of the first.
  const run: { signal?: AbortSignal; onWait?: OnWait } = {};
  root.render(
    <NotionImportDialog
      onImported={onImported}
      onClose={onClose}
      makeStores={(signal, onWait) => {
        Object.assign(run, { signal, onWait });
        return { image: { store }, file: { store: async ({ size }) => ({ fileId: "f", size }) } };
      }}
    />,
  );
  return { onImported, onClose, run };
}

/**
 * A title followed by 32 hexadecimal digits, the way Notion names exported pages.
 */
const page = `A ${"0a".repeat(16)}.md`;
const zip = (name: string, entries: readonly PackedEntry[]) =>
  new File([packArchive(entries)], name, { type: "application/zip" });

/**
 * Waiting for the button makes sure that the choose step is drawn, also when a cancelled run has
 * yet to lead back to it.
 */
async function pick(...files: File[]) {
  await expect.element(screen.getByRole("button", { name: "Choose .zip" })).toBeVisible();
  const input = document.querySelector<HTMLInputElement>('input[accept^=".zip"]');
  await userEvent.upload(input as HTMLInputElement, files);
}
/**
 * Without `exact`, "Import" would match "Import what arrived" as well.
 */
const button = (name: string) => screen.getByRole("button", { name, exact: true });
const dialogText = () => screen.getByRole("dialog").element().textContent ?? "";

test("an export is checked, imported and reported", async () => {
  const { onImported, onClose } = open();
  await pick(zip("Export.zip", sampleExport()));
  await expect.element(screen.getByText("The download looks complete")).toBeVisible();
  expect(dialogText()).toMatch(/Export\.zip · 1 MB · \d+ pages, \d+ pictures/);
  // The focus has to be on the button before the key is pressed, since Enter goes to whatever
  // holds it.
  await expect.element(button("Import")).toHaveFocus();
  await userEvent.keyboard("{Enter}");

  await expect.element(button("Open pages")).toHaveFocus();
  const result = onImported.mock.lastCall?.[0] as ImportResult;
  const count = Object.keys(result.pages).length;
  expect(dialogText()).toContain(`Imported ${count} pages, ${result.databases} databases with`);
  // The cover box was left ticked, so at least one page must have a cover.
  expect(Object.values(result.pages).some(({ cover }) => cover)).toBe(true);
  await userEvent.keyboard("{Enter}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("covers can be left out", async () => {
  const { onImported } = open();
  await pick(zip("Export.zip", [{ path: page, content: "# A" }]));
  await screen.getByRole("checkbox").click();
  await button("Import").click();
  await expect.element(button("Open pages")).toBeVisible();
  expect(dialogText()).toContain("Imported 1 page and 0 pictures");
  // Exactly one page comes out, and it has no cover.
  expect(Object.values(onImported.mock.lastCall?.[0].pages ?? {}).map(({ cover }) => cover)).toEqual([
    undefined,
  ]);
});

test("what makes no sense to import cannot be, and leads back", async () => {
  open();
  // The name ends in .zip but the content is HTML, so the verdict has to come from the bytes.
  await pick(new File(["<!DOCTYPE html>"], "Export.zip"));
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This is a web page, not an export");
  await expect.element(button("Import")).toBeDisabled();
  // A blocked pick offers no cover choice.
  expect(screen.getByRole("checkbox").query()).toBeNull();
  await button("Back").click();
  await expect.element(button("Choose .zip")).toHaveFocus();
  // One part on its own is a warning and not a block: the button changes its words but can be
  // pressed.
  await pick(zip("Export-Part-1.zip", [{ path: page, content: "# A" }]));
  await expect.element(button("Import what arrived")).toBeEnabled();
});

test("a run can be cancelled, but not closed by accident; what goes away ends it", async () => {
  // A store whose promise stays open keeps the run in its running step until something aborts it.
  const { run, onImported, onClose } = open(() => new Promise(() => {}));
  const entries = [
    { path: page, content: "# A" },
    { path: "A/b.png", content: "b" },
  ];
  await pick(zip("Export.zip", entries));
  await button("Import").click();
  await expect.element(screen.getByRole("progressbar")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  // Escape has not closed the dialog, and it shows no Close button while the import runs.
  expect([onClose.mock.calls.length, button("Close").query()]).toEqual([0, null]);

  // 64.5 seconds round up to 65, shown as "1:05", or "1:04" if a little time has gone by before
  // the first look. The lower values checked next prove that the clock ticks.
  run.onWait?.(Date.now() + 64_500);
  await expect.element(screen.getByText(/resumes in 1:0[45]; keep this window open/)).toBeVisible();
  await expect.element(screen.getByText(/resumes in 1:0[23]/)).toBeVisible();

  await button("Cancel").click();
  await pick(zip("Export.zip", entries));
  // Picking again does not make new stores, so this is still the signal of the cancelled run.
  expect(run.signal?.aborted).toBe(true);
  await button("Import").click();
  await expect.element(screen.getByRole("progressbar")).toBeVisible();
  // Takes the dialog away during the second run. Its cleanup may come a little later, hence the
  // polling.
  root.render(null);
  await expect.poll(() => run.signal?.aborted).toBe(true);
  expect(onImported).not.toHaveBeenCalled();
});

test("a dropped file is taken, also after a result", async () => {
  open();
  // Sent to the dialog element, the event must bubble to reach the handlers on the wrapper around
  // it.
  const drop = (file: File) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(file);
    screen
      .getByRole("dialog")
      .element()
      .dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  };
  await expect.element(button("Choose .zip")).toBeVisible();
  drop(new File([], "Nothing.zip"));
  await expect.element(screen.getByText("The file is empty")).toBeVisible();
  // The first drop has led to the ready step with a block; a new one is taken from there without
  // going back.
  drop(zip("Export.zip", [{ path: page, content: "# A" }]));
  await expect.element(screen.getByText("The download looks complete")).toBeVisible();
});

test("the report names what is missing, up to 200", async () => {
  // Numbered from 0, so the 200th and last one listed is "Page 199.md", and 250 − 200 leaves "…and
  // 50 more".
  const missing = Array.from({ length: 250 }, (_, index) => `a/Page ${index} ${"0a".repeat(16)}.md`);
  root.render(
    <DoneStep
      result={{
        pages: {},
        rootPageId: "",
        databases: 0,
        records: 0,
        images: 1,
        files: 2,
        missing,
        unplaced: [],
      }}
      report={{
        archives: [],
        missing,
        skipped: [{ kind: "video", kinds: "videos", reason: "Too large", count: 3 }],
        notStored: [{ reason: "Damaged", count: 1 }],
        unplaced: 2,
        incomplete: true,
      }}
    />,
  );
  await screen.getByText("Show what is missing").click();
  expect(screen.getByRole("listitem").all()).toHaveLength(200);
  await expect.element(screen.getByText("Page 199.md")).toBeInTheDocument();
  await expect.element(screen.getByText("…and 50 more")).toBeVisible();
  // Compared with the text of the whole body, because a sentence may be spread over several
  // elements.
  for (const line of [
    ", 1 picture and 2 files",
    "250 linked pages and pictures were not in the download.",
    "3 videos: Too large",
    "1 picture: Damaged",
    "2 pages had no clear place",
  ])
    expect(document.body.textContent).toContain(line);
});
