/*
 * Builds a table of dated tasks, puts a countdown tile on the same page and follows what the tile
 * says. It must name the nearest date after each change, and a duplicated page must count from its
 * own copy of the table. Dates are reckoned from today, so the expected words hold on any day. At
 * the end the add-on is turned off and on again, and the tile must come back as it was.
 */
import { afterEach, test } from "vitest";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

/** A day from today on, as cells take it. */
function dayText(daysAhead: number): string {
  // The Swedish format is year-month-day in local time. Cutting it from toISOString would give the
  // day in UTC, which around midnight can be another one.
  const day = new Date();
  day.setDate(day.getDate() + daysAhead);
  return day.toLocaleDateString("sv");
}

/** Pastes lines of cells as spreadsheets copy them, beginning at a cell of the first row. */
async function pasteAt(device: Device, column: number, lines: readonly string[]): Promise<void> {
  // The column counts from 0, and further lines go into the rows below.
  const cell = device.tab.locator("tr[data-row-id]").first().locator("td[data-live-col]").nth(column);
  // Its edge takes the cell and not its field.
  await cell.click({ position: { x: 3, y: 3 } });
  await device.tab.evaluate((text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(paste);
  }, lines.join("\n"));
}

const tile = (device: Device) => device.tab.locator(".tile").innerText();

test("a countdown is there after one press, follows its table, and its copy follows the copied table", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Nadia"));
  await device.newPage("Garden", "What comes next", "/database");
  await device.tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  // The new table puts the cursor into its title; writing before that would send "Beds" elsewhere.
  await device.tab.locator(".database-title input:focus").waitFor();
  await device.write("Beds");
  await device.clicks("Add property");
  await device.write("Due");
  await device.tab
    .getByRole("dialog", { name: "Select type" })
    .getByRole("button", { name: "Date", exact: true })
    .click();
  await device.press("Escape");
  const columns = await device.tab.locator("th .property-heading").allTextContents();
  // The position is looked up from the headings, so it doesn't depend on which columns a new table
  // starts with.
  const due = columns.indexOf("Due");
  await pasteAt(device, 0, ["Sow peas", "Prune roses"]);
  // Peas are due in 12 days and roses in 5, so the tile has to begin with the roses.
  await pasteAt(device, due, [dayText(12), dayText(5)]);

  await device.writeAfter("What comes next");
  await device.press("Enter");
  await device.write("///");
  await device.tab.getByRole("option", { name: /Countdown/ }).waitFor();
  await device.press("Enter");
  await device.clicks("Use Beds?");
  await eventually(() => tile(device)).toMatch(/5 days\s+Prune roses/);

  // One line changes the first row alone: the peas move from 12 days to 3 and pass the roses.
  await pasteAt(device, due, [dayText(3)]);
  await eventually(() => tile(device)).toMatch(/3 days\s+Sow peas/);

  const item = device.tab.getByRole("treeitem", { name: "Garden" });
  await item.click({ button: "right" });
  await device.clicks("Duplicate", "menuitem");
  // The tiles of both pages read alike at first, so the title has to tell that the copy is open
  // before its tile is looked at.
  await eventually(() => device.title()).toBe("Garden copy");
  await eventually(() => tile(device)).toMatch(/3 days\s+Sow peas/);
  // A date changed in the copy moves the copy's tile to tomorrow, while the first page still says
  // 3 days. That shows the two tiles read different tables.
  await pasteAt(device, due, [dayText(1)]);
  await eventually(() => tile(device)).toMatch(/Tomorrow\s+Sow peas/);
  // The exact name is needed now, since "Garden copy" would match as well.
  await device.tab.getByRole("treeitem", { name: "Garden", exact: true }).click();
  await eventually(() => device.title()).toBe("Garden");
  await eventually(() => tile(device)).toMatch(/3 days\s+Sow peas/);

  // Turned off, the add-on leaves the page whole; turned on again, everything is as it was.
  await device.clicks("Settings");
  await device.clicks("Add-ons");
  const addon = device.tab.getByRole("listitem").filter({ hasText: "Live, read-only dashboard tiles" });
  await addon.getByRole("switch", { name: "Turn off" }).click();
  await addon.getByRole("switch", { name: "Turn on" }).waitFor();
  await device.press("Escape");
  await device.clicks("Turn on Modules");
  await eventually(() => tile(device)).toMatch(/3 days\s+Sow peas/);
});
