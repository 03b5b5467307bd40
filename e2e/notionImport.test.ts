/*
 * Imports a sample Notion export through the settings while the server's limit on uploads is
 * imitated. `limitUploads` goes in before the file is picked, so that the very first upload meets
 * the refusal. One test lets the import go on and looks at the result from a second device; the
 * other cancels during the pause and compares the page tree with the one from before.
 */
import { afterEach, expect, test } from "vitest";
import { packArchive } from "../src/exchange/notion/archive/archiveFixture.ts";
import { sampleExportParts } from "../src/exchange/notion/sampleExportFixture.ts";
import { closeDevices, type Device, eventually, makeTeam, openTeam } from "./people.ts";

afterEach(closeDevices);

async function pickExport(device: Device, bytes: Uint8Array): Promise<void> {
  await device.clicks("Settings");
  await device.clicks("Import & export");
  await device.clicks(/^Import from Notion/);
  await device.sees("Bring in your Notion");
  const file = { name: "Export.zip", mimeType: "application/zip", buffer: Buffer.from(bytes) };
  await device.tab.locator('input[accept^=".zip"]').setInputFiles(file);
}

/** Lets the server say once that there are too many uploads; answers how many came altogether. */
async function limitUploads(device: Device, path: string, retryAfter: number): Promise<() => number> {
  let count = 0;
  await device.tab.route(path, async (route) => {
    // The first request finds 0 and is refused with status 429; later ones find 1 or more and go
    // through to the server. Three requests thus give one refusal and a count of 3.
    if (count++ > 0) return route.continue();
    const body = JSON.stringify({ error: "Too many tries.", code: "slow_down", retryAfter });
    await route.fulfill({ status: 429, contentType: "application/json", body });
  });
  // A function and not the number, which would still be 0 at this moment.
  return () => count;
}

test("an export in parts comes in for the whole team, through the server's limit on uploads", async () => {
  await makeTeam("Newsroom");
  const device = await openTeam("Owner", "Newsroom");
  const uploads = await limitUploads(device, "**/attachments", 2);
  await pickExport(device, packArchive(sampleExportParts()));
  await device.sees("The download looks complete");
  await device.sees("split into");
  await device.clicks("Import");
  // The countdown starts from 2 seconds, and any of its last digits may be showing when the text
  // is found.
  await device.sees(/Saving pictures resumes in 0:0[012]/);
  await device.sees("They are under");
  // The refused upload counts too, so more than one means that the import tried again or went on.
  expect(uploads()).toBeGreaterThan(1);
  await device.clicks("Open pages");
  await eventually(() => device.title()).toBe("Lantern studio");
  const blocks = await device.blocks();
  expect(blocks.filter((block) => /^(page|database|image|file):/.test(block)).length).toBeGreaterThan(4);

  // Another device did not take part in the import, so pages and pictures have to come from the
  // server.
  const other = await openTeam("Owner", "Newsroom");
  await other.openPage("Lantern studio");
  const picture = other.tab.locator(".block-image img").first();
  await picture.scrollIntoViewIfNeeded();
  // `naturalWidth` is 0 until the picture has loaded, so 48 shows that its data arrived and not
  // just its frame.
  await eventually(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(48);
  await other.sees("Photograph the lamps");
});

test("a cancelled import leaves the workspace as it was", async () => {
  await makeTeam("Undecided");
  const device = await openTeam("Owner", "Undecided");
  await device.newPage("Ours", "Stays");
  const pages = () => device.tab.getByRole("treeitem").allTextContents();
  const before = await pages();
  // A pause of 60 seconds leaves ample time to press Cancel before the uploads go on.
  await limitUploads(device, "**/files", 60);
  await pickExport(device, packArchive(sampleExportParts()));
  await device.clicks("Import");
  await device.sees(/Saving pictures resumes in/);
  await device.clicks("Cancel");
  await device.sees("Drop the .zip here, or");
  await device.press("Escape");
  await device.reload();
  // `allTextContents` does not wait, and straight after the reload it could answer with an empty
  // list.
  await device.tab.getByRole("treeitem").first().waitFor();
  expect(await pages()).toEqual(before);
});
