/*
 * Saves a workspace backup, brings it back, and then imports a sample Notion archive. The first
 * walk hands the backup on through a script that the browser runs at each later page load, and the
 * second reloads so that the script takes effect. They must therefore run in this order and in the
 * same browser context. The archive of the third walk is packed in memory and needs no file on
 * disk.
 */
import { readFileSync } from "node:fs";
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { packArchive } from "../../src/exchange/notion/archive/archiveFixture.ts";
import { sampleExportParts } from "../../src/exchange/notion/sampleExportFixture.ts";

const opensExchange = async (reader: Reader) => {
  await reader.clicks("Settings");
  await reader.clicks("Import & export");
};

export const walk: Walk = {
  "Keep a backup": async (reader) => {
    await opensExchange(reader);
    await reader.sees("Saved on this device");
    const places = [reader.tab.locator(".settings-home"), reader.control("Import from Notion")];
    await reader.picture("import-export", { of: places, margin: 10 });
    // The wait starts before the click and is awaited after it, so a download that begins at once
    // isn't missed.
    const saved = reader.tab.waitForEvent("download");
    await reader.clicks("Export a backup");
    const backup = readFileSync(await (await saved).path(), "utf8");
    await reader.presses("Escape");
    // From the next start on this is the desktop program, where somebody chooses that file.
    const chosen = `async () => ({ canceled: false, workspace: ${backup} })`;
    // The backup is pasted into the script as an object literal, which works as long as the file
    // holds JSON. The page that is already open doesn't change.
    await reader.tab.context().addInitScript(`window.norvi = { importWorkspace: ${chosen} }`);
  },

  "Bring a backup back": async (reader) => {
    await reader.tab.reload();
    await opensExchange(reader);
    await reader.clicks("Import a backup");
    await reader.sees("Workspace imported");
    await reader.presses("Escape");
  },

  "Move here from Notion": async (reader) => {
    const { tab } = reader;
    await opensExchange(reader);
    await reader.clicks("Import from Notion");
    await reader.sees("Choose .zip");
    // The input is filled directly, so no file chooser has to be answered.
    await tab.locator('input[accept^=".zip"]').setInputFiles({
      name: "Export.zip",
      mimeType: "application/zip",
      buffer: Buffer.from(packArchive(sampleExportParts())),
    });
    await reader.sees("The download looks complete");
    await reader.picture("notion", { of: [tab.getByRole("dialog").last()], margin: 10 });
    await reader.clicks("Import");
    await reader.clicks("Open pages");
    await reader.sees(reader.entry("Lantern studio"));
  },
};
