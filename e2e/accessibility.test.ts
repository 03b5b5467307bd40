import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { AxeResults } from "axe-core";
import { afterEach, expect, test } from "vitest";
import { closeDevices, type Device, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

const checker = createRequire(import.meta.url).resolve("axe-core/axe.min.js");

/** What people who hear the screen, or use it without a mouse, could not get past. */
async function barriers({ tab }: Device): Promise<string[]> {
  await tab.addScriptTag({ path: checker }).catch(() => tab.evaluate(readFileSync(checker, "utf8")));
  const { violations } = await tab.evaluate(() =>
    (window as unknown as { axe: { run(): Promise<AxeResults> } }).axe.run(),
  );
  return violations
    .filter(({ impact }) => impact === "critical" || impact === "serious")
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 160)}`));
}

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
