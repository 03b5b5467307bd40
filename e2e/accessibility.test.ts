/*
 * Walks one new person through a page, a database, its filter menu and the settings, and expects
 * an empty list of barriers at each stop. The stops build on one another within a single test, so
 * a step that fails also keeps the later ones from being looked at.
 */
import { afterEach, expect, test } from "vitest";
import { barriers } from "./barriers.ts";
import { closeDevices, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

test("a page, a database with its filter and the settings can be used by ear and by keyboard", async () => {
  const device = await openDevice();
  const { tab } = device;
  await signUp(device, newPerson("Amal"));
  await device.newPage("Trip", "- tickets", "[] passport", "On @today");
  await device.press("Enter");
  await device.press("Enter");
  expect(await barriers(device)).toEqual([]);

  await device.write("/database");
  await tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  // The rows come after the command is chosen; checking earlier would judge a page without its
  // table.
  await tab.locator("tr[data-row-id]").first().waitFor();
  expect(await barriers(device)).toEqual([]);
  await device.clicks("Filter");
  await tab.locator(".floating-menu").waitFor();
  expect(await barriers(device)).toEqual([]);
  await device.press("Escape", "Escape");

  await device.clicks("Settings");
  await tab.getByRole("dialog").waitFor();
  expect(await barriers(device)).toEqual([]);
});
