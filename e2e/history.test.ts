/*
 * Brings back an older version of a page, with undo and redo around it, and moves between pages in
 * the map without leaving Zen. The first test counts the stored versions directly in the browser's
 * IndexedDB and moves the page's clock forward by hand, so that a version kept after a pause needs
 * no real waiting.
 */
import { afterEach, expect, test } from "vitest";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

/** How many versions of pages the browser holds. */
const keptVersions = (device: Device): Promise<number> =>
  device.tab.evaluate(async () => {
    const name = "norvi-history";
    // Opening a database that does not exist would create it without the `snapshots` store, and
    // the transaction below would then throw. Until the app has made its own, the answer is 0.
    if (!(await indexedDB.databases()).some((database) => database.name === name)) return 0;
    return new Promise<number>((resolve, reject) => {
      const opening = indexedDB.open(name);
      opening.onsuccess = () => {
        const count = opening.result.transaction("snapshots").objectStore("snapshots").count();
        count.onsuccess = () => resolve(count.result);
        // Closing right after the request is fine: IndexedDB lets a running transaction finish
        // first, so the count still arrives. A connection left open could block a later upgrade of
        // the database.
        opening.result.close();
      };
      opening.onerror = () => reject(opening.error);
    });
  });

test("somebody brings back what they deleted from a page, and finds the other state again", async () => {
  const device = await openDevice();
  // Installed before the person signs up, so that the timers started from then on follow the clock
  // that is moved forward below.
  await device.tab.clock.install();
  await signUp(device, newPerson("Dana"));
  await device.newPage("Speech", "Dear neighbours", "Welcome to our street");
  const written = ["paragraph: Dear neighbours", "paragraph: Welcome to our street"];
  await eventually(() => device.blocks()).toEqual(written);
  await device.reload();
  await device.openPage("Speech");
  await device.writeAfter("Welcome to our street");
  for (let times = 0; times < 4; times++) await device.press("Control+Backspace");
  await eventually(() => device.blocks()).not.toEqual(written);
  // How much the four presses remove is not fixed here. The state is read from the page instead,
  // to be compared after the undo.
  const left = await device.blocks();
  // What was there is kept at once, and what is there now when the writing has paused.
  await eventually(() => keptVersions(device)).toBe(1);
  // Lets 21 seconds pass at once for the page's timers, which brings the second version: the page
  // after the deletion.
  await device.tab.clock.fastForward("00:21");
  await eventually(() => keptVersions(device)).toBe(2);

  await device.clicks("Page");
  await device.clicks("Version history", "menuitem");
  const versions = device.tab.getByRole("option");
  await eventually(() => versions.count()).toBe(2);
  // Moves on from the version selected first to the one that still has the deleted words.
  await device.press("ArrowDown");
  await device.sees("Welcome to our street");
  await device.clicks("Restore this version");
  await device.sees("Version restored");
  await eventually(() => device.blocks()).toEqual(written);
  // Restoring is a step of its own in the undo history: undone, it gives back the shortened page,
  // and redone, the full one.
  await device.clicks("Undo");
  await eventually(() => device.blocks()).toEqual(left);
  await device.press("Control+Shift+z");
  await eventually(() => device.blocks()).toEqual(written);

  await device.press("Control+k");
  await device.tab.getByRole("option", { name: "Version history" }).click();
  await device.sees("Restore this version");
  await device.press("Escape");
  await eventually(() => versions.count()).toBe(0);
});

test("the map leads to another page without leaving Zen", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Emad"));
  await device.newPage("Harbour", "Ships");
  await device.newPage("Letters", "To everybody");
  await device.press("Control+Shift+Enter");
  const map = device.tab.getByRole("dialog", { name: "Map of your pages" });
  await device.tab.locator("html[data-zen]").waitFor();
  await device.press("Control+m");
  await map.waitFor();
  await device.write("harb");
  await map.locator(".map-card-title", { hasText: "Harbour" }).waitFor();
  await device.press("Enter");
  await eventually(() => device.title()).toBe("Harbour");
  await eventually(() => map.count()).toBe(0);
  // Looked at after the map has closed and the other page is open, since either step could have
  // ended Zen.
  expect(await device.tab.locator("html[data-zen]").count()).toBe(1);
});
