import { afterEach, test } from "vitest";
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

async function newTable(device: Device, title: string): Promise<void> {
  await device.newPage(title, "/database");
  await device.tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  await device.tab.locator("tr[data-row-id]").first().waitFor();
}

/** What the rows on screen say, cell by cell. */
const rows = (device: Device): Promise<string[]> =>
  device.tab.locator("tr[data-row-id]").evaluateAll((lines) =>
    lines.map((line) =>
      Array.from(line.querySelectorAll("td[data-live-col]"), (cell) => {
        const field = cell.querySelector("input, textarea");
        const shown = field ?? cell.querySelector("[data-row-title], .tag");
        return field ? (field as HTMLInputElement).value : (shown?.textContent ?? "");
      }).join(" | "),
    ),
  );

/** Presses the edge of a cell, which takes the cell and not its field. */
const pressCell = (device: Device, line: number, column: number) =>
  device.tab
    .locator("tr[data-row-id]")
    .nth(line - 1)
    .locator("td")
    .nth(column)
    .click({ position: { x: 3, y: 3 } });

/** Pastes a range as spreadsheets copy it. */
async function pasteRange(device: Device, cells: readonly (readonly string[])[]): Promise<void> {
  await device.tab.evaluate(
    (text) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData("text/plain", text);
      const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
      document.activeElement?.dispatchEvent(paste);
    },
    cells.map((line) => line.join("\t")).join("\n"),
  );
}

test("300 rows from a spreadsheet arrive whole, are undone in one step, and are there after a reload", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Ines"));
  await newTable(device, "Plants");
  await pressCell(device, 1, 1);
  await pasteRange(
    device,
    Array.from({ length: 300 }, (_, index) => [`Plant ${index + 1}`, "Done", "2026-03-05", `${index * 2}`]),
  );
  await device.sees("300 items");
  await device.press("Control+z");
  await device.sees("3 items");
  await device.press("Control+Shift+z");
  await device.sees("300 items");
  await device.reload();
  await device.sees("300 items");
  // What lies below the window is drawn right after the rest.
  await eventually(async () => (await rows(device))[49]).toContain("Plant 50 | Done | ");
});

test("two people write in one table at once, and each undoes only what is their own", async () => {
  await askServer("team", {
    owner: seededPerson("Owner").email,
    name: "Orchard",
    members: [{ email: seededPerson("Member").email, role: "member" }],
  });
  const [owner, member] = (await Promise.all(
    (["Owner", "Member"] as const).map(async (name) => {
      const device = await openDevice();
      await signIn(device, seededPerson(name));
      await device.chooseWorkspace("Orchard");
      return device;
    }),
  )) as [Device, Device];
  await newTable(owner, "Trees");
  await pressCell(owner, 1, 1);
  await pasteRange(owner, [
    ["Apple", "Done", "", "old", "old"],
    ["Pear", "Done", "", "old", "old"],
    ["Plum", "Done", "", "old", "old"],
  ]);
  await member.openPage("Trees");
  await eventually(() => rows(member)).toEqual(await rows(owner));

  await pressCell(owner, 1, 4);
  await pressCell(member, 1, 5);
  await Promise.all([owner.write("a", "b", "c"), member.write("x", "y", "z")]);
  await pressCell(owner, 3, 4);
  await pressCell(member, 3, 5);
  const cells = (device: Device) =>
    rows(device).then((lines) => lines.map((line) => line.split(" | ").slice(3).join("")));
  await eventually(() => cells(owner)).toEqual(["ax", "by", "cz"]);
  await eventually(() => cells(member)).toEqual(["ax", "by", "cz"]);

  await owner.press("Control+z", "Control+z");
  await eventually(() => cells(owner)).toEqual(["ax", "oldy", "oldz"]);
  await eventually(() => cells(member)).toEqual(["ax", "oldy", "oldz"]);
});

test("a view on another page shows and writes the same rows", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Noor"));
  await newTable(device, "Plants");
  await device.newPage("Overview", "/linked");
  await device.tab.getByRole("option", { name: "Linked view" }).first().waitFor();
  await device.press("Enter");
  const choice = device.tab.getByRole("combobox", { name: "Database to show" });
  const wanted = await choice.locator("option", { hasText: "Plants" }).getAttribute("value");
  await choice.selectOption(wanted);
  await device.clicks("New page");
  await device.write("Made from afar");
  await device.press("Tab");
  await device.openPage("Plants");
  await eventually(async () => (await rows(device)).at(-1)).toContain("Made from afar");
});
