import { readFileSync } from "node:fs";
import { afterEach, expect, test } from "vitest";
import {
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  notesPassword,
  openDevice,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

/**
 * Starts from a page with no dialog open, which is why the tests press Escape before they come
 * here a second time.
 */
async function openSettings(device: Device, section: string): Promise<void> {
  await device.clicks("Settings");
  await device.clicks(section);
}

/** What a button hands over as a download: its name and its text. */
async function download(device: Device, press: () => Promise<void>): Promise<[name: string, text: string]> {
  // The wait has to begin before the press, or a quick download could be over before anybody
  // listens.
  const started = device.tab.waitForEvent("download");
  await press();
  const file = await started;
  return [file.suggestedFilename(), readFileSync(await file.path(), "utf8")];
}

/** From the next start on the device runs in the desktop shell, whose person picks a file with this text. */
async function pickInDesktopApp(device: Device, text: string): Promise<void> {
  // An init script runs in documents loaded later, so the caller must reload. It runs inside the
  // page and sees nothing of this scope, hence the text is passed as an argument. It is parsed
  // once the app asks for the file, and text that is not JSON would reject there.
  await device.context.addInitScript((picked) => {
    window.norvi = {
      importWorkspace: async () => ({ canceled: false, workspace: JSON.parse(picked) }),
    };
  }, text);
}

test("a backup brings back what was deleted since, and can itself be undone", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Karim"));
  await device.newPage("Recipes", "Lentil soup", "Rice pudding");
  await openSettings(device, "Import & export");
  const [name, backup] = await download(device, () => device.clicks(/^Export a backup/));
  expect(name).toMatch(/^Ruvel-backup-\d{4}-\d\d-\d\d\.json$/);
  await device.sees("Backup exported");
  await device.press("Escape");

  await device.writeAfter("Rice pudding");
  await device.press("Control+a", "Backspace");
  await device.write("Nothing left");
  // The emptied page must be stored before the reload. Otherwise the old text could come back by
  // itself, and the import would prove nothing.
  await device.press("Control+s");
  await device.sees("Saved");
  await pickInDesktopApp(device, backup);
  await device.reload();
  await openSettings(device, "Import & export");
  await device.clicks(/^Import a backup/);
  await device.sees("Workspace imported");
  await device.press("Escape");
  await device.openPage("Recipes");
  const whole = ["paragraph: Lentil soup", "paragraph: Rice pudding"];
  await eventually(() => device.blocks()).toEqual(whole);
  // The import is one more step in the undo history: undoing it takes the two restored paragraphs
  // away again.
  await device.press("Control+z");
  await eventually(() => device.blocks()).not.toEqual(whole);
});

test("a file that is no backup changes nothing", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Lina"));
  await device.newPage("Letters", "Dear Aunt");
  await device.press("Control+s");
  await device.sees("Saved");
  // This is valid JSON and has both pages and root ids, so it gets past parsing and must be
  // refused for what is in it.
  await pickInDesktopApp(device, '{"pages": {"home": {"url": "/"}}, "rootPageIds": ["home"]}');
  await device.reload();
  await openSettings(device, "Import & export");
  await device.clicks(/^Import a backup/);
  await device.sees("That file is not a valid Ruvel backup");
  await device.press("Escape");
  // Opening the page again after the refusal shows that the stored notes were left as they were.
  await device.openPage("Letters");
  await eventually(() => device.blocks()).toEqual(["paragraph: Dear Aunt"]);
});

test("notes behind a password leave in a backup only once they are unlocked", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Zaid"));
  await device.newPage("Diary", "Nobody may read this");
  await device.clicks("Page");
  await device.clicks("Password lock", "menuitemcheckbox");
  await chooseNotesPassword(device);
  await openSettings(device, "Import & export");
  await device.clicks(/^Export a backup/);
  // While the notes are locked, the export button answers with this request and not with a file.
  await device.sees(/^Unlock your notes first/);
  // The first press opens the password field, the second one sends what was filled in.
  await device.clicks("Unlock");
  await device.fills("Notes password", notesPassword);
  await device.clicks("Unlock");
  // The text on the page shows that unlocking is done; an export started earlier could still be
  // refused.
  await eventually(() => device.blocks()).toEqual(["paragraph: Nobody may read this"]);
  await openSettings(device, "Import & export");
  const [, backup] = await download(device, () => device.clicks(/^Export a backup/));
  expect(backup).toContain("Nobody may read this");
});

test("an export of another program comes in through the settings", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Hana"));
  await openSettings(device, "Import & export");
  await device.clicks(/^Import from Notion/);
  await device.sees("Bring in your Notion");
  // Notion puts a 32-digit hexadecimal id behind the title in its file names. The empty type is
  // what browsers report for endings they don't know, so the file has to be recognised by its
  // name.
  const file = {
    name: "Trip 0123456789abcdef0123456789abcdef.md",
    mimeType: "",
    buffer: Buffer.from("# Trip\n\nBy train"),
  };
  await device.tab.locator('input[type="file"][accept*="zip"]').first().setInputFiles(file);
  await device.clicks("Import");
  await device.clicks("Open pages");
  await eventually(() => device.title()).toMatch(/Trip|Notion import/);
});

test("a page leaves as a Markdown file, from its menu and from the palette", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Yara"));
  await device.newPage("Plans: 2026/27?", "# Garden", "[] Order seeds");
  const text = "# Plans: 2026/27?\n\n# Garden\n\n- [ ] Order seeds\n";
  const fromMenu = await download(device, async () => {
    await device.clicks("Page");
    await device.clicks("Export as Markdown", "menuitem");
  });
  // The colon, the slash and the question mark can't stand in file names everywhere and become
  // hyphens, so "Plans: 2026/27?" is saved as "Plans- 2026-27-.md". The heading inside the file
  // keeps the title as it was written.
  expect(fromMenu).toEqual(["Plans- 2026-27-.md", text]);
  const fromPalette = await download(device, async () => {
    await device.press("Control+k");
    await device.write("export page");
    await device.press("Enter");
  });
  // Both ways must give the same name and the same text.
  expect(fromPalette).toEqual(fromMenu);
});
