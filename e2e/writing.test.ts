import { afterEach, expect, test } from "vitest";
import { closeDevices, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

test("a new person signs up, writes with the keyboard alone, and finds everything after a reload", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Amal"));
  // The first text is the title and the others are lines. "Peas" needs no dash because a new line
  // goes on with the list, and an empty line ends it. "/quote" comes last so that its menu stays
  // open for the Enter that follows.
  await device.newPage(
    "Garden plan",
    "# Beds",
    "The soil is **heavy** here.",
    "- Beans",
    "Peas",
    "",
    "[] Order seeds",
    "",
    "/quote",
  );
  await device.sees("Capture a quotation");
  await device.press("Enter");
  await device.write("Slow is smooth", "```let beds = 2;");
  // Control+Enter leaves the code block, so that the three dashes make a divider and do not end up
  // in the code.
  await device.press("Control+Enter");
  await device.write("---Done");
  const written = [
    "heading1: Beds",
    "paragraph: The soil is **heavy** here.",
    "bulleted: Beans",
    "bulleted: Peas",
    "todo: Order seeds",
    "quote: Slow is smooth",
    "code: let beds = 2;",
    "divider:",
    "paragraph: Done",
  ];
  expect(await device.blocks()).toEqual(written);

  await device.writeAfter("Beans");
  // The first text goes on in the line of "Beans", the second opens a new bullet below it.
  await device.write(" in rows", "Onions");
  const withMore = await device.blocks();
  expect(withMore).toContain("bulleted: Onions");
  // How far one step reaches depends on the pace of typing.
  while ((await device.blocks()).some((block) => /rows|Onions/.test(block))) await device.press("Control+z");
  // The number of undo steps above is not known, so redo is pressed more often than should be
  // needed. Presses beyond the last step must change nothing.
  for (let step = 0; step < 20; step++) await device.press("Control+Shift+z");
  expect(await device.blocks()).toEqual(withMore);

  await device.reload();
  await eventually(() => device.title()).toBe("Garden plan");
  await eventually(() => device.blocks()).toEqual(withMore);
  await device.tab.locator("strong, b", { hasText: "heavy" }).waitFor();
});

test("closing the tab right after the last key loses nothing", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Basma"));
  await device.newPage("Thoughts", "The last word counts");
  // The wait starts before the tab is closed, because closing with runBeforeUnload returns without
  // waiting for the tab to be gone, and an event that came earlier would be missed.
  const closed = device.tab.waitForEvent("close");
  await device.tab.waitForTimeout(100);
  await device.tab.close({ runBeforeUnload: true });
  await closed;

  await device.openTab();
  await device.openPage("Thoughts");
  await eventually(() => device.blocks()).toEqual(["paragraph: The last word counts"]);
});

test("a second tab shows what the first one writes, and both may write", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Carim"));
  await device.newPage("Shopping", "Bread");
  // openTab puts the new tab into device.tab, so the first one is kept here to switch back to it
  // later.
  const first = device.tab;
  await device.openTab();
  await device.openPage("Shopping");
  await device.writeAfter("Bread");
  await device.write("", "Olives");
  const second = device.tab;

  device.tab = first;
  await eventually(() => device.blocks()).toEqual(["paragraph: Bread", "paragraph: Olives"]);
  await device.writeAfter("Bread");
  await device.write(" and salt");
  device.tab = second;
  await eventually(() => device.blocks()).toEqual(["paragraph: Bread and salt", "paragraph: Olives"]);
});
