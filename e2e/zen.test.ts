/*
 * Follows people into Zen, the full-screen place to write, and out of it again: with sounds, a
 * goal and themes, in a database row, from page to page, and at a locked page where it must not
 * open. surroundings() reads what is visible around the page, and the tests compare it with inZen
 * or outside as a whole, so a state between the two does not pass. Since entering and leaving take
 * time, these reads are mostly polled. Many steps type without clicking first, which also checks
 * that the cursor is where a writer would expect it.
 */
import { afterEach, expect, test } from "vitest";
import {
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

/** What stands around the page, and what is there in Zen. */
const surroundings = (device: Device) =>
  device.tab.evaluate(() => {
    // A part that is missing from the document counts as not seen, the same as one that is hidden.
    const isSeen = (part: string) => document.querySelector(part)?.checkVisibility() ?? false;
    return {
      interface: [".title-bar", ".sidebar", ".rail"].some(isSeen),
      zen: isSeen(".zen-bar"),
      fullscreen: document.fullscreenElement !== null,
    };
  });
const inZen = { interface: false, zen: true, fullscreen: true };
const outside = { interface: true, zen: false, fullscreen: false };

/**
 * Gives the text of the last figure, such as "4 words · +4": the words there are, and those added
 * in Zen.
 */
const figures = (device: Device) => device.tab.locator(".zen-figure").last().textContent();

/** The texts that are lit. */
const litTexts = (device: Device) =>
  device.tab
    .locator(".block-shell")
    .evaluateAll((shells) =>
      shells.filter((shell) => getComputedStyle(shell).opacity === "1").map((shell) => shell.textContent),
    );

test("somebody writes in Zen, with a goal, sounds and larger text, and leaves with Escape", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Hana"));
  await device.newPage("Harbour", "# Morning", "The boats come in", "Gulls");
  await device.press("Control+Shift+Enter");
  await device.write(" and terns");
  await eventually(() => surroundings(device)).toEqual(inZen);
  // Only the block with the cursor is lit at first. Control+Shift+f lifts this, and then the
  // heading and both paragraphs are lit, three in all.
  await eventually(() => litTexts(device)).toEqual(["Gulls and terns"]);
  await device.press("Control+Shift+f");
  await eventually(() => litTexts(device)).toHaveLength(3);

  await device.tab.evaluate(() => {
    // Sounds cannot be heard in a test, so they are counted where they start. The replacement adds
    // one and then calls the start kept here, on the same node.
    const start = AudioScheduledSourceNode.prototype.start;
    // A plain function and not an arrow, because this has to be the node that is started.
    AudioBufferSourceNode.prototype.start = function (...given) {
      // The count is kept on the body as text, where later calls of evaluate can read it. A count
      // that is not there yet is taken as 0.
      document.body.dataset.sounds = String(Number(document.body.dataset.sounds ?? 0) + 1);
      start.apply(this, given as [number]);
    };
  });
  await device.tab.mouse.move(300, 2);
  await device.clicks("Typing sound");
  await device.clicks("Theme: Paper");
  await device.tab.getByLabel("Goal").fill("4");
  await device.writeAfter("Gulls and terns");
  // These are four words, enough for the goal of 4 by themselves, and 20 characters. At two sounds
  // a key they make about 40, well over the 30 that are asked for below.
  await device.write("", "three more words now");
  await eventually(() => figures(device)).toMatch(/^\d+ words · \+\d$/);
  await device.tab.locator(".zen-goal-line[data-reached]").waitFor();
  // Each key is heard going down and coming up.
  await eventually(() => device.tab.evaluate(() => Number(document.body.dataset.sounds))).toBeGreaterThan(30);

  const sizeOf = () =>
    device.tab
      .locator(".editable-text")
      .last()
      .evaluate((text) => text.getBoundingClientRect().height);
  // Measured right before the key, because only the growth matters and not any certain height.
  const before = await sizeOf();
  await device.press("Control+=");
  await eventually(sizeOf).toBeGreaterThan(before);

  // One Escape only shows the hint. The second one leaves, so a single slip does not throw the
  // writer out.
  await device.press("Escape");
  await device.sees("Esc again to leave Zen");
  await device.press("Escape");
  await eventually(() => surroundings(device)).toEqual(outside);
  // Typed without a click: the cursor must still stand at the end of the last line after leaving
  // Zen.
  await device.write("!");
  await eventually(() => device.blocks()).toEqual([
    "heading1: Morning",
    "paragraph: The boats come in",
    "paragraph: Gulls and terns",
    "paragraph: three more words now!",
  ]);

  await device.reload();
  await eventually(() => device.title()).toBe("Harbour");
  await device.press("Control+Shift+Enter");
  // The click on "Theme: Paper" moved the theme on to night, and the choice has to outlast the
  // reload.
  await eventually(() => device.tab.locator("html").getAttribute("data-zen")).toBe("night");
});

test("a row is written in Zen in place of its page, is searched alone, and leads back to it", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Idris"));
  await device.newPage("Garden", "Words on the page", "/database");
  await device.tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  await device.tab
    .locator("tr[data-row-id] td")
    .nth(1)
    .click({ position: { x: 3, y: 3 } });
  await device.press("Alt+Enter");
  await device.clicks("Page options");
  await device.clicks(/^Enter Zen/, "menuitem");
  await eventually(() => surroundings(device)).toEqual(inZen);
  await device.tab.locator(".row-peek .editable-text").first().click();
  await device.write("Words in the row");
  // Only the four words of the row count. "Words on the page" stands on the page around it and
  // must not be added.
  await eventually(() => figures(device)).toBe("4 words · +4");
  await device.press("Control+f");
  await device.fills("Find text in this page", "words");
  // The page holds "Words" as well, so a search that went beyond the row would find more than one.
  await device.sees("1 of 1");
  // The first Escape is for the search and the second for the row. Neither may end Zen, which is
  // checked below.
  await device.press("Escape", "Escape");
  await device.tab.locator(".row-peek").waitFor({ state: "detached" });
  expect(await surroundings(device)).toEqual(inZen);
  // The table in which the row stands is lit now.
  await eventually(() => litTexts(device)).toEqual([expect.stringContaining("Shape the first milestone")]);
});

test("keys lead from the tree into Zen, over its map to another page, and on in its text", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Kaya"));
  await device.newPage("Harbour", "Boats");
  await device.newPage("Garden", "Roses");
  await device.openPage("Harbour");
  await device.press("Control+Shift+Enter");
  await eventually(() => surroundings(device)).toEqual(inZen);
  // "Two " lands in front of "Boats", so entering Zen from the tree has to put the cursor at the
  // start of the text.
  await device.write("Two ");
  await eventually(() => device.blocks()).toEqual(["paragraph: Two Boats"]);
  await device.press("Control+m");
  await device.fills("Go to a page", "Garden");
  await device.press("Enter");
  await eventually(() => device.title()).toBe("Garden");
  await device.write("Red ");
  await eventually(() => device.blocks()).toEqual(["paragraph: Red Roses"]);
  // The way back uses the search instead of the map, so both ways of changing pages have to keep
  // the cursor in the text.
  await device.press("Control+k");
  await device.write("Harbour");
  await device.tab.getByRole("option", { name: "Harbour" }).first().waitFor();
  await device.press("Enter");
  await eventually(() => device.title()).toBe("Harbour");
  await device.write("All ");
  await eventually(() => device.blocks()).toEqual(["paragraph: All Two Boats"]);
});

test("a page behind the notes password is not written in Zen", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Jude"));
  await device.newPage("Diary", "Nobody may read this");
  await device.clicks("Page");
  await device.clicks("Password lock", "menuitemcheckbox");
  await chooseNotesPassword(device);
  await device.sees("This page is locked with your notes password.");
  await device.press("Control+Shift+Enter");
  await device.sees("Open a page to enter Zen");
  await device.press("Control+k");
  // Waits until the menu has its entries. Without this the count of 0 below would also hold for a
  // menu that had not opened yet.
  await device.sees("Every key and what it does");
  expect(await device.tab.getByText("Enter Zen", { exact: true }).count()).toBe(0);
  expect(await surroundings(device)).toEqual(outside);
});
