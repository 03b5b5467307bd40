/*
 * Plays the sharing of pages from both sides: one browser shares or publishes through the page
 * menu, and the resulting address is opened in a second browser or fetched for its status. The
 * team tests each make a workspace of their own, so their pages don't meet. Changes take a while
 * to get from one side to the other, so what the other side shows is checked with eventually,
 * while a plain expect stands where the answer must hold at that very moment.
 */
import { afterEach, expect, test } from "vitest";
import {
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  mailedLink,
  makeTeam,
  newPerson,
  openDevice,
  openTeam,
  seededPerson,
  signIn,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

/**
 * The team has to exist before its owner opens it.
 */
async function openNewTeam(name: string): Promise<Device> {
  await makeTeam(name);
  return openTeam("Owner", name);
}

/**
 * Works for plain entries. An entry that can be ticked has the role menuitemcheckbox and is
 * clicked directly, as with the password lock below.
 */
async function fromPageMenu(device: Device, entry: string): Promise<void> {
  await device.clicks("Page");
  await device.clicks(entry, "menuitem");
}

test("somebody from outside writes along on one page, also without a connection, until they may no more", async () => {
  const owner = await openNewTeam("Travellers");
  await owner.newPage("Packing list", "Tent", "Water");
  await fromPageMenu(owner, "Share");
  await owner.fills("Email address", seededPerson("Guest").email);
  await owner.clicks("Invite");
  await owner.sees("Invitation sent");
  await owner.press("Escape");

  // The mail can be looked up because the owner has already seen that the invitation was sent.
  const guest = await openDevice({}, await mailedLink(seededPerson("Guest")));
  await signIn(guest, seededPerson("Guest"));
  await guest.sees("Shared from Travellers");
  await eventually(() => guest.blocks()).toEqual(["paragraph: Tent", "paragraph: Water"]);
  // On paper the text stays and the line about where the page comes from goes.
  await guest.tab.emulateMedia({ media: "print" });
  await guest.tab.getByText("Tent").waitFor();
  expect(await guest.tab.getByText("Shared from Travellers").isVisible()).toBe(false);
  await guest.tab.emulateMedia({ media: "screen" });
  // Both write at the same time in different paragraphs, and neither text may push out the other.
  await Promise.all([
    guest.writeAfter("Tent").then(() => guest.write(" for two")),
    owner.writeAfter("Water").then(() => owner.write(", ten litres")),
  ]);
  const together = ["paragraph: Tent for two", "paragraph: Water, ten litres"];
  await eventually(() => guest.blocks()).toEqual(together);
  await eventually(() => owner.blocks()).toEqual(together);

  await guest.context.setOffline(true);
  await guest.writeAfter("Water");
  // Each argument after the first begins a new paragraph. The empty one adds nothing behind
  // "Water, ten litres", and "Maps" becomes the third paragraph.
  await guest.write("", "Maps");
  await guest.sees("Your change could not be saved. Check your connection.");
  await owner.writeAfter("Tent");
  // Written while the guest is away. The guest's "Maps" and these words must both be in the result
  // once the connection is back.
  await owner.write(" and a dog");
  await guest.context.setOffline(false);
  const all = ["paragraph: Tent for two and a dog", "paragraph: Water, ten litres", "paragraph: Maps"];
  await eventually(() => owner.blocks()).toEqual(all);
  await eventually(() => guest.blocks()).toEqual(all);

  // A deletion is told of and taken back as on the guest's own pages.
  await owner.writeAfter("Maps");
  await owner.write("", "/database");
  await owner.tab.getByRole("option", { name: "Database" }).first().waitFor();
  await owner.press("Enter");
  const rows = guest.tab.locator("tr[data-row-id]");
  // A press close to the corner takes the cell and not the field in it, so the keys that follow
  // act on the row.
  await rows
    .first()
    .locator("td")
    .nth(1)
    .click({ position: { x: 3, y: 3 } });
  await guest.press("Control+Shift+Backspace");
  await guest.sees("Deleted “Shape the first milestone”");
  // A new database begins with three rows: one deleted leaves two, and Undo makes it three again.
  await eventually(() => rows.count()).toBe(2);
  await guest.clicks("Undo");
  await eventually(() => rows.count()).toBe(3);

  // The last words go out although the page is left at once.
  await guest.writeAfter("Maps");
  await guest.write(" of the south");
  // There is no waiting for a sign of saving here, since leaving at once is what is being tried.
  await guest.clicks("Back to my workspace");
  await eventually(() => owner.blocks()).toContain("paragraph: Maps of the south");

  await guest.clicks(/Packing list/);
  await guest.sees("Maps of the south");
  await fromPageMenu(owner, "Share");
  await owner.clicks("Remove access");
  await guest.sees("This page is no longer shared.");
});

test("somebody new signs up by the link of a page, and comes back to it after a reload", async () => {
  const owner = await openNewTeam("Neighbours");
  await owner.newPage("Street party", "Bring a chair");
  await fromPageMenu(owner, "Share");
  // Chosen before the link is made, as the guest is going to write through it.
  await owner.tab.getByLabel("What the link lets people do").selectOption("Can edit");
  await owner.clicks("Create link");
  const address = owner.tab.getByRole("link", { name: /\/share\// });
  await address.waitFor();

  const person = newPerson("Nadia");
  const guest = await openDevice({}, (await address.getAttribute("href")) ?? "");
  await signUp(guest, person);
  await guest.sees("Shared from Neighbours");
  await guest.writeAfter("Bring a chair");
  await guest.write(" and a lamp");
  // The dialog is left first, and then the owner's page is read.
  await owner.press("Escape");
  await eventually(() => owner.blocks()).toEqual(["paragraph: Bring a chair and a lamp"]);

  // Undo is for this page, whatever was written in one's own notes before.
  await guest.press("Control+z");
  // One undo takes back " and a lamp" and leaves the owner's own words.
  await eventually(() => owner.blocks()).toEqual(["paragraph: Bring a chair"]);
  await guest.reload();
  await guest.sees("Shared from Neighbours");

  // The server is out of reach: what was there last can be read and written on.
  await guest.context.route("**/api/**", (request) => request.abort());
  await guest.reload();
  await guest.sees("Offline");
  await guest.writeAfter("Bring a chair");
  await guest.write(" and soup");
  // Nothing is reloaded or pressed after this: the words written meanwhile must reach the owner by
  // themselves.
  await guest.context.unroute("**/api/**");
  await eventually(() => owner.blocks()).toEqual(["paragraph: Bring a chair and soup"]);

  await fromPageMenu(owner, "Share");
  await owner.sees("Through the link");
  await owner.clicks("Stop sharing");
  await guest.sees("This page is no longer shared.");
});

test("a site shows a page and what lies below it to everybody, until it is taken down", async () => {
  const owner = await openNewTeam("Cooks");
  await owner.newPage("Soups", "Warm and quick");
  await fromPageMenu(owner, "Publish to web");
  await owner.clicks("Publish");
  const address = owner.tab.getByRole("link", { name: /\/s\/soups\/$/ });
  await address.waitFor();
  // Without JavaScript the text has to be in the HTML that the server sends.
  const reader = await openDevice({ javaScriptEnabled: false }, (await address.getAttribute("href")) ?? "");
  await reader.sees("Warm and quick");
  expect(await reader.tab.title()).toBe("Soups");
  await owner.clicks("Unpublish");
  // Names match by part and regardless of case, so without exact the "Unpublish" button would
  // already satisfy this wait.
  await owner.tab.getByRole("button", { name: "Publish", exact: true }).waitFor();
  // A page without scripts can't change by itself, so it is loaded again.
  await reader.reload();
  await reader.sees("There is nothing at this address.");
});

test("what was published of private notes rests while its page is locked or thrown away, also offline", async () => {
  const person = await openDevice();
  await signUp(person, newPerson("Samar"), "Cloud synced");
  await person.clicks("Turn on cloud sync");
  await person.clicks("Choose notes password");
  await chooseNotesPassword(person);
  await person.newPage("Recipes", "Salt the water");
  const publish = async (entry: string, button: string, address: RegExp) => {
    await fromPageMenu(person, entry);
    await person.clicks(button);
    const link = person.tab.getByRole("link", { name: address });
    // getAttribute waits until the link is there, so the address is read after the server has
    // given it out.
    const href = await link.getAttribute("href");
    await person.press("Escape");
    return href ?? "";
  };
  // The two run one after the other, as both go through the same page menu.
  const addresses = [
    await publish("Share", "Create link", /\/share\//),
    await publish("Publish to web", "Publish", /\/s\/recipes/),
  ];
  // Asked from the test process and not from the browser, so it has no session of the person and
  // still works while their browser is offline.
  const statuses = () => Promise.all(addresses.map(async (address) => (await fetch(address)).status));
  expect(await statuses()).toEqual([200, 200]);

  await person.context.setOffline(true);
  await fromPageMenu(person, "Move to Trash");
  await person.tab.getByRole("treeitem", { name: "Recipes" }).waitFor({ state: "detached" });
  // The page is gone on the device, but the server has not heard of it yet. Both addresses fall to
  // 404 only after the connection returns.
  expect(await statuses()).toEqual([200, 200]);
  await person.context.setOffline(false);
  await eventually(statuses).toEqual([404, 404]);
  await person.press("Control+z");
  await eventually(statuses).toEqual([200, 200]);

  await person.openPage("Recipes");
  await person.clicks("Page");
  // The undo above has brought both addresses back to 200, so the 404 that follows comes from the
  // lock alone.
  await person.clicks("Password lock", "menuitemcheckbox");
  await eventually(statuses).toEqual([404, 404]);
});

test("a daily note has no link of the one that was deleted, nor of the one on another device", async () => {
  const person = newPerson("Layla");
  const [laptop, phone] = [await openDevice(), await openDevice()];
  await signUp(laptop, person);
  const share = async (device: Device) => {
    await fromPageMenu(device, "Share");
    await device.sees("Subpages stay private. Only this page is shared.");
    await device.clicks("Create link");
    const href = await device.tab.getByRole("link", { name: /\/share\// }).getAttribute("href");
    await device.press("Escape");
    return href ?? "";
  };
  const openToday = async (device: Device) => {
    await device.clicks(/^Today/);
    await device.tab.locator(".page-title-input").waitFor();
    // The title has to be a date such as 2026-03-05 before anything is shared, or the menu could
    // still belong to the page shown before.
    await eventually(() => device.title()).toMatch(/^\d{4}-\d\d-\d\d$/);
  };
  await openToday(laptop);
  const first = await share(laptop);
  await signIn(phone, person);
  // The same day and the same person, but a note of the phone's own, so its link must differ and
  // outlive the deletion on the laptop.
  await openToday(phone);
  const other = await share(phone);
  expect(other).not.toBe(first);

  await fromPageMenu(laptop, "Move to Trash");
  await laptop.clicks(/^Trash/);
  await laptop.clicks("Delete forever");
  await laptop.clicks("Delete forever");
  const statuses = () => Promise.all([first, other].map(async (address) => (await fetch(address)).status));
  await eventually(statuses).toEqual([404, 200]);
  await laptop.press("Escape");
  await openToday(laptop);
  const next = await share(laptop);
  expect(next).not.toBe(first);
  // The laptop's new note for the same day gets a new link and must not bring the deleted one back
  // to life.
  expect(await statuses()).toEqual([404, 200]);
});
