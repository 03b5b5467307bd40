/*
 * Draws lines by hand in a whiteboard block and counts them in the picture that the page shows in
 * place of the open canvas. A drawing starts closed, `openDrawing` brings up its canvas, and
 * `goOn` leaves it by a click on the page title, after which `linesOnPage` reads the picture. With
 * that count the tests check that lines survive simultaneous drawing, a time offline, a closed tab
 * and undo; others cover the search shortcut and full screen.
 */
import { afterEach, expect, test } from "vitest";
import { insertAddonBlock } from "./addonBlocks.ts";
import {
  askServer,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  seededPerson,
  signIn,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

const cover = ".nrv-drawing-cover";
const canvas = ".nrv-drawing canvas.interactive";

async function insertDrawing(device: Device): Promise<void> {
  await insertAddonBlock(device, "Whiteboard drawing");
  await device.tab.locator(cover).waitFor();
}

async function openDrawing(device: Device): Promise<void> {
  await device.tab.locator(cover).click();
  await device.tab.locator(canvas).waitFor();
}

/** Draws a line by hand, at this part of the canvas's height. */
async function drawLine({ tab }: Device, height: number): Promise<void> {
  const box = await tab.locator(canvas).boundingBox();
  if (!box) throw new Error("The canvas is not on the screen");
  const [x, y] = [box.x + box.width * 0.3, box.y + box.height * height];
  await tab.keyboard.press("p");
  await tab.mouse.move(x, y);
  await tab.mouse.down();
  // Five moves in between instead of one jump give the stroke several points, as a hand would.
  await tab.mouse.move(x + 200, y + 10, { steps: 5 });
  await tab.mouse.up();
}

/** How many lines the picture on the page shows. */
const linesOnPage = ({ tab }: Device) =>
  tab.locator(`${cover} img`).evaluateAll(([picture]) => {
    // The source is a data URL with base64 after the comma. Without a picture `text` stays empty
    // and the count is 0, so polling can begin before the picture exists.
    const [, text = ""] = (picture as HTMLImageElement | undefined)?.src.split(",") ?? [];
    return (atob(text).match(/<path/g) ?? []).length;
  });

const goOn = (device: Device) => device.tab.locator(".page-title-input").click();

test("two members draw at once, one of them offline for a while, and no line is lost", async () => {
  const [owner, member] = [await openDevice(), await openDevice()];
  await askServer("team", {
    owner: seededPerson("Owner").email,
    name: "Atelier",
    members: [{ email: seededPerson("Member").email, role: "member" }],
  });
  await signIn(owner, seededPerson("Owner"));
  await owner.chooseWorkspace("Atelier");
  await owner.newPage("Stage", "");
  await insertDrawing(owner);
  await openDrawing(owner);
  await drawLine(owner, 0.3);

  await signIn(member, seededPerson("Member"));
  await member.chooseWorkspace("Atelier");
  await member.openPage("Stage");
  // The owner's canvas is still open here, so a line has to reach the other member's page before
  // its author leaves the drawing.
  await eventually(() => linesOnPage(member)).toBe(1);
  await openDrawing(member);
  await Promise.all([drawLine(owner, 0.4), drawLine(member, 0.5)]);
  await member.context.setOffline(true);
  await Promise.all([drawLine(owner, 0.6), drawLine(member, 0.7)]);
  await goOn(member);
  // The member certainly has three lines: the first one and their own two. Whether the owner's
  // second line arrived before the connection was cut is open, so the check names no exact number.
  await eventually(() => linesOnPage(member)).toBeGreaterThan(2);
  await member.context.setOffline(false);

  await goOn(owner);
  // One line from the start, two drawn at once online and two drawn while the member was offline
  // make five.
  await eventually(() => linesOnPage(owner)).toBe(5);
  await eventually(() => linesOnPage(member)).toBe(5);
  await member.reload();
  await eventually(() => linesOnPage(member)).toBe(5);
});

test("closing the tab right after a line loses nothing", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Dalia"));
  await device.newPage("Plan", "");
  await insertDrawing(device);
  await openDrawing(device);
  await drawLine(device, 0.3);
  await drawLine(device, 0.6);
  // Listens before closing, because with `runBeforeUnload` the call to `close` does not wait until
  // the tab is gone. That option also lets the page run its unload handlers, where a last save can
  // happen.
  const closed = device.tab.waitForEvent("close");
  await device.tab.close({ runBeforeUnload: true });
  await closed;

  await device.openTab();
  await device.openPage("Plan");
  await eventually(() => linesOnPage(device)).toBe(2);
  expect(await device.tab.locator(".nrv-drawing").getAttribute("class")).not.toContain("live");
});

test("undo shows at once what was drawn before the last lines", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Farah"));
  await device.newPage("Sketch", "");
  await insertDrawing(device);
  await openDrawing(device);
  for (const height of [0.3, 0.5, 0.7]) {
    await drawLine(device, height);
    // Whoever looks at a line for a moment takes the next step.
    await device.tab.waitForTimeout(1000);
  }
  // Puts the focus on the page, so that the undo below is pressed outside the canvas.
  await goOn(device);
  await eventually(() => linesOnPage(device)).toBe(3);
  for (const left of [2, 1]) {
    await device.press("Control+z");
    // The short limit of its own is the point of this check: each undo has to show in the picture
    // within three seconds, going from 3 lines to 2 and then to 1.
    await expect.poll(() => linesOnPage(device), { timeout: 3000 }).toBe(left);
  }
  await device.press("Control+Shift+z", "Control+Shift+z");
  await expect.poll(() => linesOnPage(device), { timeout: 3000 }).toBe(3);
});

test("the search opens from a drawing, unless a shape there gets a link", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Nour"));
  await device.newPage("Map", "");
  await insertDrawing(device);
  await openDrawing(device);
  await drawLine(device, 0.5);
  const search = device.tab.getByPlaceholder(/^Search pages/);
  await device.press("Control+k");
  await search.waitFor();
  await device.press("Escape");
  await search.waitFor({ state: "detached" });
  // Now the line is selected, so the same keys that opened the search a moment ago belong to the
  // shape.
  await device.press("v", "Control+a", "Control+k");
  await device.tab.getByPlaceholder("Type or paste your link here").waitFor();
  // Counted only once the link field is there; earlier, the search could be missing merely because
  // nothing had opened yet.
  expect(await search.count()).toBe(0);
});

test("a double click opens a drawing full screen and begins nothing in it", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Rami"));
  await device.newPage("Map", "");
  await insertDrawing(device);
  await openDrawing(device);
  await drawLine(device, 0.5);
  await goOn(device);
  await eventually(() => linesOnPage(device)).toBe(1);
  await device.tab.locator(cover).dblclick();
  await device.tab.getByRole("button", { name: "Back to the page (Esc)" }).waitFor();
  // One Escape has to be enough. Had the double click begun a text or a shape, that could take the
  // key first and the page would not come back.
  await device.press("Escape");
  await device.tab.getByRole("button", { name: "Open full screen" }).waitFor();
});
