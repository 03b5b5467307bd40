/*
 * Follows two cards from the note they are written in, through a first study session by keyboard,
 * to the days on which they are due again. The interface reads the time from a browser clock that
 * the test moves, and the figures on the space's page are compared after each move.
 */
import { afterEach, expect, test } from "vitest";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

const day = 86_400_000;

/** What the space on the page says of itself: what is to do, then its figures. */
const figures = (device: Device) =>
  device.tab.locator(".study-now > div > *, .study-figures > div > b").allTextContents();

/** Opens the interface again, so many days later. */
async function returnAfter(device: Device, days: number): Promise<void> {
  // Date.now() is the test's own clock, which is not moved, so the days count from today and don't
  // add up. After 1 the next review is 3 days off, and after 4, not 5, the cards are due.
  await device.tab.clock.setSystemTime(Date.now() + days * day);
  await device.reload();
}

test("somebody writes cards into a note, studies them by the keyboard, and sees them again when they are due", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Mona"));
  await device.tab.getByRole("button", { name: "Study" }).waitFor();
  await device.press("Control+Shift+Y");
  await device.clicks("New space");
  await device.write("Marine biology", "");
  await eventually(() => device.title()).toBe("Marine biology");
  await device.clicks("Lesson 1");
  await eventually(() => device.title()).toBe("Lesson 1");
  await device.tab.locator(".editable-text").first().click();
  // Two cards: a question with its answer around "::", and a sentence whose marked word is asked
  // for.
  await device.write("What do otters eat? :: Sea urchins", "Tides follow the ==moon==");

  await device.press("Control+Shift+Y");
  await device.sees("2 to review · about 1 min");
  await device.clicks("Review all");
  await device.sees("New · learn it first");
  await device.write("An otter with a hedgehog");
  await device.press("Control+Enter");
  await device.sees("Tides follow the");
  await device.press("Control+Enter");
  await device.sees("What do otters eat?");
  await device.press("Space");
  await device.sees("An otter with a hedgehog");
  await device.press("3", "Space", "Space");
  await device.sees("2 reviews · 1 min. See you tomorrow.");

  await device.reload();
  await device.openPage("Marine biology");
  await eventually(() => figures(device)).toEqual([
    "All caught up",
    "Next review in 4 days",
    ...["2", "0", "100%", "1", "0"],
  ]);
  await returnAfter(device, 1);
  await eventually(() => figures(device)).toEqual([
    "All caught up",
    "Next review in 3 days",
    ...["2", "0", expect.stringMatching(/^9\d%$/), "1", "0"],
  ]);
  await returnAfter(device, 4);
  // The percentage sinks with the time passed, so a range is accepted where the other figures are
  // exact.
  await eventually(() => figures(device)).toEqual([
    "2 to review",
    "About 1 min",
    ...["2", "0", expect.stringMatching(/^[89]\d%$/), "0", "0"],
  ]);
});
