import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, inject, test } from "vitest";
import {
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  notesPassword,
  openDevice,
  signIn,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

async function unlock(device: Device): Promise<void> {
  await device.sees("Unlock your notes");
  await device.fills("Notes password", notesPassword);
  await device.clicks("Unlock");
  await device.tab.getByRole("dialog").waitFor({ state: "hidden" });
}

/** The files of the server in which a word can be read. */
function serverFilesWith(word: string): string[] {
  const folder = inject("serverFolder");
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((file) => file.isFile());
  expect(files.map((file) => file.name)).toEqual(expect.arrayContaining(["ruvel.sqlite", "server.log"]));
  return files
    .filter((file) => readFileSync(join(file.parentPath, file.name)).includes(word))
    .map((file) => file.name);
}

test("private notes reach a second device, and the server cannot read a word of them", async () => {
  const person = newPerson("Dalia");
  const laptop = await openDevice();
  await signUp(laptop, person, "Cloud synced");
  await laptop.clicks("Turn on cloud sync");
  await laptop.clicks("Choose notes password");
  await chooseNotesPassword(laptop);
  await laptop.newPage("Quincewood", "The marmalade is hidden in the attic");

  const phone = await openDevice();
  await signIn(phone, person);
  await unlock(phone);
  await phone.openPage("Quincewood");
  await eventually(() => phone.blocks()).toEqual(["paragraph: The marmalade is hidden in the attic"]);

  await phone.writeAfter("attic");
  await phone.write("", "Mind the loose floorboard");
  await eventually(() => laptop.blocks()).toContain("paragraph: Mind the loose floorboard");

  await laptop.clicks("Settings");
  await laptop.clicks("General");
  await laptop.fills("Workspace name", "House of jam");
  await laptop.clicks("Save");
  await phone.tab.locator(".workspace-switcher", { hasText: "House of jam" }).waitFor();
  // An address shows that the search finds what is there.
  expect(serverFilesWith(person.email)).not.toEqual([]);
  for (const word of ["Quincewood", "marmalade", "floorboard", notesPassword, person.password]) {
    expect(serverFilesWith(word)).toEqual([]);
  }
});

test("a line goes on on the phone right after the laptop was closed, and stays whole on both", async () => {
  const person = newPerson("Huda");
  const laptop = await openDevice();
  await signUp(laptop, person, "Cloud synced");
  await laptop.clicks("Turn on cloud sync");
  await laptop.clicks("Choose notes password");
  await chooseNotesPassword(laptop);
  const phone = await openDevice();
  await signIn(phone, person);
  await unlock(phone);
  await laptop.newPage("Letter", "Dear");
  await phone.openPage("Letter");
  await eventually(() => phone.blocks()).toEqual(["paragraph: Dear"]);
  await laptop.write(" Laila, I write");
  await eventually(() => phone.blocks()).toEqual(["paragraph: Dear Laila, I write"]);

  const closed = laptop.tab.waitForEvent("close");
  await laptop.tab.close({ runBeforeUnload: true });
  await closed;
  await phone.writeAfter("I write");
  await phone.write(" from the train");
  await phone.press("Control+s");
  await phone.sees("Saved");
  await laptop.openTab();
  await unlock(laptop);
  await laptop.openPage("Letter");
  const whole = ["paragraph: Dear Laila, I write from the train"];
  await eventually(() => laptop.blocks()).toEqual(whole);
  await eventually(() => phone.blocks()).toEqual(whole);
});

/** How much a device may keep of this site. The browser looks again after half a minute, or when all is full. */
async function setRoom({ tab, context }: Device, quotaSize?: number): Promise<void> {
  const session = await context.newCDPSession(tab);
  await session.send("Storage.overrideQuotaForOrigin", { origin: new URL(tab.url()).origin, quotaSize });
}

/** Keeps other things on a device until not even a word finds room. */
const fillUp = ({ tab }: Device): Promise<void> =>
  tab.evaluate(async () => {
    const db = await new Promise<IDBDatabase>((resolve) => {
      const opening = indexedDB.open("norvi");
      opening.onsuccess = () => resolve(opening.result);
    });
    const store = (length: number) =>
      new Promise<boolean>((resolve) => {
        const writing = db.transaction("kv", "readwrite");
        // What repeats itself would be stored short.
        const bytes = crypto.getRandomValues(new Uint8Array(length));
        writing.objectStore("kv").put(bytes, `other-${performance.now()}`);
        writing.oncomplete = () => resolve(true);
        writing.onabort = () => resolve(false);
      });
    for (let length = 65_536; length > 10; ) if (!(await store(length))) length /= 2;
    db.close();
  });

test("a device without room says so, and its last words stay there and elsewhere through a reload", {
  timeout: 120_000,
}, async () => {
  const person = newPerson("Rania");
  // A file of the site: nothing is kept yet.
  const laptop = await openDevice({}, `${inject("serverUrl")}/theme.js`);
  await setRoom(laptop, 3_000_000);
  await laptop.tab.goto(inject("serverUrl"));
  await signUp(laptop, person, "Cloud synced");
  await laptop.clicks("Turn on cloud sync");
  await laptop.clicks("Choose notes password");
  await chooseNotesPassword(laptop);
  await laptop.newPage("Letter", "Dear");
  const phone = await openDevice();
  await signIn(phone, person);
  await unlock(phone);
  await phone.openPage("Letter");

  await fillUp(laptop);
  await laptop.write(" Laila, I write");
  await laptop.sees("This device has no room left for your notes.");
  const words = ["paragraph: Dear Laila, I write"];
  await eventually(() => phone.blocks()).toEqual(words);
  await laptop.reload();
  await eventually(() => laptop.blocks()).toEqual(words);
  await phone.writeAfter("I write");
  await phone.write(" from the train");
  const whole = ["paragraph: Dear Laila, I write from the train"];
  await eventually(() => laptop.blocks()).toEqual(whole);

  await setRoom(laptop);
  await eventually(() => laptop.tab.getByText("no room left").count()).toBe(0);
  await laptop.reload();
  for (const device of [laptop, phone]) await eventually(() => device.blocks()).toEqual(whole);
});

test("what was written on a new device before unlocking joins the notes, without the starter's texts", async () => {
  const person = newPerson("Salma");
  const laptop = await openDevice();
  await signUp(laptop, person, "Cloud synced");
  await laptop.clicks("Turn on cloud sync");
  await laptop.clicks("Choose notes password");
  await chooseNotesPassword(laptop);
  await laptop.openPage("Archive");
  await laptop.writeAfter("Finished work");
  await laptop.press("Control+a", "Backspace");
  await laptop.write("Call the plumber");
  await laptop.press("Control+s");
  await laptop.sees("Saved");

  const phone = await openDevice();
  await signIn(phone, person);
  await phone.sees("Unlock your notes");
  await phone.press("Escape");
  await phone.openPage("Archive");
  await phone.writeAfter("Finished work");
  await phone.write("", "Buy stamps");
  await phone.clicks("Unlock");
  await unlock(phone);
  const both = ["paragraph: Call the plumber", "paragraph: Buy stamps"];
  await eventually(() => phone.blocks()).toEqual(both);
  await eventually(() => laptop.blocks()).toEqual(both);
});

test("a page locked with the notes password stays shut after a reload", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Emad"));
  await device.newPage("Diary", "Nobody may read this");
  await device.clicks("Page");
  await device.clicks("Password lock", "menuitemcheckbox");
  await chooseNotesPassword(device);
  await device.press("Control+z");
  await device.sees("This page is locked with your notes password.");
  await device.press("Control+Shift+z");
  await device.reload();
  await device.sees("This page is locked with your notes password.");
  expect(await device.tab.content()).not.toContain("Nobody may read");

  await device.clicks("Unlock");
  await device.fills("Notes password", "a-wrong-guess");
  await device.clicks("Unlock");
  await device.tab.getByRole("alert").waitFor();
  await device.fills("Notes password", notesPassword);
  await device.clicks("Unlock");
  await eventually(() => device.blocks()).toEqual(["paragraph: Nobody may read this"]);
});

test("a shared workspace made of private notes has their files, and nothing that is locked or thrown away", async () => {
  const laptop = await openDevice();
  await signUp(laptop, newPerson("Rania"), "Cloud synced");
  await laptop.clicks("Turn on cloud sync");
  await laptop.clicks("Choose notes password");
  await chooseNotesPassword(laptop);
  await laptop.newPage("Trip", "Bring the map", "/file");
  await laptop.tab.getByRole("option", { name: "File" }).waitFor();
  await laptop.press("Enter");
  const map = { name: "map.txt", mimeType: "text/plain", buffer: Buffer.from("the way to the falls") };
  await laptop.tab.locator('.page-document input[type="file"]').setInputFiles(map);
  await laptop.sees("map.txt");
  await laptop.newPage("Diary", "Nobody reads this");
  await laptop.clicks("Page");
  await laptop.clicks("Password lock", "menuitemcheckbox");
  await laptop.sees("Unlock");
  await laptop.newPage("Draft", "Away with it");
  await laptop.clicks("Page");
  await laptop.clicks("Move to Trash", "menuitem");
  await laptop.press("Control+s");

  await laptop.tab.locator(".workspace-switcher").click();
  await laptop.clicks(/New workspace/, "menuitem");
  await laptop.tab.getByText("Connected", { exact: true }).click();
  await laptop.fills("Workspace name", "Travellers");
  await laptop.tab.getByText("Copy my personal workspace").click();
  await laptop.clicks("Create workspace");
  await laptop.clicks("Skip for now");
  await laptop.openPage("Trip");
  const download = laptop.tab.waitForEvent("download");
  await laptop.clicks(/map\.txt/);
  expect(readFileSync(await (await download).path(), "utf8")).toBe("the way to the falls");
  expect(await laptop.tab.getByRole("treeitem", { name: /Diary|Draft/ }).count()).toBe(0);
  for (const word of ["Nobody reads this", "Away with it"]) expect(serverFilesWith(word)).toEqual([]);
});
