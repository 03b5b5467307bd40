/*
 * Links a few pages by mentions and a table row, then reads those links back through the
 * Connections block and the graph view. Voyage mentions Harbour, and a row of the table in Crew
 * mentions it too, which is what the expected counts rest on. The last part finds and opens a page
 * in the graph by key presses alone.
 */
import { afterEach, expect, test } from "vitest";
import { insertAddonBlock } from "./addonBlocks.ts";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

async function mention(device: Device, title: string): Promise<void> {
  await device.write(`@${title}`);
  // Enter pressed before the list offers the page would not choose it, and the link would be
  // missing.
  await device.tab.getByRole("option", { name: title }).first().waitFor();
  await device.press("Enter");
}

const connections = ({ tab }: Device) => tab.getByRole("region", { name: "Connections" });

test("pages are found in the graph with the keyboard, and blocks show what surrounds a page and a row", async () => {
  const device = await openDevice();
  const { tab } = device;
  await signUp(device, newPerson("Salma"));
  await device.newPage("Harbour", "Boats leave at six.");
  await device.newPage("Voyage", "");
  await mention(device, "Harbour");
  await device.write("", "");
  await insertAddonBlock(device, "Connections");
  // Playwright scrolls to what it hovers over, so the block is on the screen before its count is
  // read.
  await connections(device).hover();
  await connections(device).getByText("1 page").waitFor();

  // The row hangs together with its table and the page that it mentions.
  await device.newPage("Crew", "/database");
  await tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  await tab.locator("tr[data-row-id]").first().hover();
  await tab.locator(".open-row").first().click();
  await tab.locator(".row-peek-scroll .page-title-input").click();
  await device.press("Control+a");
  await device.write("Captain", "");
  await mention(device, "Harbour");
  await device.write("", "");
  await insertAddonBlock(device, "Connections");
  await connections(device).hover();
  await connections(device).getByText("2 pages").waitFor();
  await connections(device).getByRole("button", { name: "Open in the graph view" }).click();
  // Opened from a block, the graph is narrowed to what surrounds that page; the shortcut further
  // down opens it again, and `l` widens it.
  await tab.getByRole("button", { name: "This page", pressed: true }).waitFor();
  await tab.getByText("2 steps").waitFor();
  await device.press("Escape");
  await eventually(() => device.title()).toBe("Crew");

  await device.press("Control+g");
  await tab.locator(".graph:focus").waitFor();
  const [count, launcher] = await Promise.all(
    [".graph-count", ".agent-launcher"].map((part) => tab.locator(part).boundingBox()),
  );
  // The right edge of the count must lie left of the launcher, or the two overlap. A launcher
  // without a box counts as 0, which makes the check fail.
  expect((count?.x ?? 0) + (count?.width ?? 0)).toBeLessThan(launcher?.x ?? 0);
  // All pages again, and not those around one.
  await device.press("l", "/");
  await device.write("harb");
  await device.sees("1 found");
  // The first Enter goes to the only match, shown as 1/1, and the second opens its page.
  await device.press("Enter");
  await device.sees("1/1");
  await device.press("Enter");
  await eventually(() => device.title()).toBe("Harbour");
  expect(await tab.locator(".graph").count()).toBe(0);
});
