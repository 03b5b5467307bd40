/*
 * Drives a database table through a real browser: pasting, undo, locked pages, two people at once,
 * linked views and touch. Most tests make a table with newTable, take a cell with pressCell and
 * compare the text that rows reads from the screen. As rows reads the page and no stored data, a
 * check on a second browser also shows that a change has travelled there. The order of steps
 * matters throughout, because keys and pastes go to whatever has the focus.
 */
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

/**
 * Writes the slash command as the first line of a new page and takes the option it offers. Waiting
 * for the first row matters, as rows would otherwise give an empty list.
 */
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
        // What is typed into a field is in its value and not in its text, so a field goes first.
        // Otherwise the title or the first tag counts, and a cell with neither gives an empty
        // string.
        const field = cell.querySelector("input:not(.next-title), textarea");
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
  // The callback runs in the page and can't see the variables out here, so the text is handed over
  // as an argument. Tabs part the cells and line breaks the rows. The event goes to the focused
  // element, so a cell has to be pressed first.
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
  // The paste filled the 3 rows of the new table and added 297. A single undo must take back all
  // of it.
  await device.press("Control+z");
  await device.sees("3 items");
  await device.press("Control+Shift+z");
  await device.sees("300 items");
  await device.reload();
  await device.sees("300 items");
  // What lies below the window is drawn right after the rest.
  await eventually(async () => (await rows(device))[49]).toContain("Plant 50 | Done | ");
  // A row that comes up from below is painted, although nothing was scrolled.
  await eventually(() => device.tab.locator("tr[data-far]").count()).toBeGreaterThan(0);
  // Matches one row, since the numbers end at 300 and no Plant 500 exists.
  await device.fills("Search", "Plant 50");
  await device.sees("1 of 300 items");
  // The one row left is in sight, so none may still be marked as far.
  await eventually(() => device.tab.locator("tr[data-far]").count()).toBe(0);
});

test("a row of a locked page opens with its key, is written, and undone", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Omar"));
  await newTable(device, "Plants");
  const before = await rows(device);
  await device.clicks("Page");
  await device.clicks("Lock page", "menuitemcheckbox");
  await device.press("Escape");
  await pressCell(device, 1, 1);
  // Alt+Enter opens the row. The two keys before it must do nothing on a locked page, as the
  // single undo at the end has to lead back to the rows as they were.
  await device.press("Control+Enter", "Delete", "Alt+Enter");
  const title = device.tab.locator(".row-peek .page-title-input");
  await title.press("End");
  await device.write("!");
  // Waits for the change to show in the table. Without this, the comparison after the undo could
  // be met before anything had happened.
  await eventually(async () => (await rows(device))[0]).not.toBe(before[0]);
  await device.press("Control+z");
  await eventually(() => rows(device)).toEqual(before);
});

/** The browsers of two members of a new workspace. */
async function openTwoMembers(workspace: string): Promise<[Device, Device]> {
  // The server makes the workspace with both members before either signs in, so both find it in
  // their list.
  await askServer("team", {
    owner: seededPerson("Owner").email,
    name: workspace,
    members: [{ email: seededPerson("Member").email, role: "member" }],
  });
  const open = async (name: "Owner" | "Member") => {
    const device = await openDevice();
    await signIn(device, seededPerson(name));
    await device.chooseWorkspace(workspace);
    return device;
  };
  return Promise.all([open("Owner"), open("Member")]);
}

test("two people write in one table at once, and each undoes only what is their own", async () => {
  const [owner, member] = await openTwoMembers("Nursery");
  await newTable(owner, "Trees");
  await pressCell(owner, 1, 1);
  await pasteRange(owner, [
    ["Apple", "Done", "", "old", "old"],
    ["Pear", "Done", "", "old", "old"],
    ["Plum", "Done", "", "old", "old"],
  ]);
  await member.openPage("Trees");
  await eventually(() => rows(member)).toEqual(await rows(owner));

  // Lines count from 1 and cells from 0, and cell 0 is not among those that rows reads. Cell 4 is
  // therefore the fourth part of a line and cell 5 the fifth, the two that hold "old".
  await pressCell(owner, 1, 4);
  await pressCell(member, 1, 5);
  // Each further argument goes one row down, so the owner fills one column with a, b, c while the
  // member fills the next with x, y, z.
  await Promise.all([owner.write("a", "b", "c"), member.write("x", "y", "z")]);
  await pressCell(owner, 3, 4);
  await pressCell(member, 3, 5);
  const cells = (device: Device) =>
    rows(device).then((lines) => lines.map((line) => line.split(" | ").slice(3).join("")));
  await eventually(() => cells(owner)).toEqual(["ax", "by", "cz"]);
  await eventually(() => cells(member)).toEqual(["ax", "by", "cz"]);

  // Two steps take back the owner's "c" and "b" and leave "a". The member's letters were written
  // at the same time and stay: "by" becomes "oldy" and "cz" becomes "oldz".
  await owner.press("Control+z", "Control+z");
  await eventually(() => cells(owner)).toEqual(["ax", "oldy", "oldz"]);
  await eventually(() => cells(member)).toEqual(["ax", "oldy", "oldz"]);
});

test("no word goes astray while somebody else turns the table into a board and back", async () => {
  const [owner, member] = await openTwoMembers("Orchard");
  await newTable(owner, "Trees");
  await member.openPage("Trees");
  // Gives back an open expectation, which the caller completes and awaits with toBe.
  const isTable = (device: Device) => eventually(() => device.tab.getByRole("table").isVisible());
  await isTable(member).toBe(true);
  const before = await rows(owner);

  await pressCell(owner, 1, 1);
  await owner.press("Enter");
  await owner.write("Old ");
  await member.clicks("Board");
  // Checked for the member alone. The owner is in the middle of a cell and keeps the table until
  // they leave it, which the press on the page title below does.
  await isTable(member).toBe(false);
  await owner.write("apple");
  await member.sees("Old apple");
  await owner.write(" tree", "Pear");
  await member.sees("Pear");

  await owner.tab.locator(".page-title-input").click();
  await isTable(owner).toBe(false);
  await owner.press("End");
  await member.clicks("Table");
  await isTable(owner).toBe(true);
  // The view under the title has just changed again, and the caret must still be at the end of the
  // title.
  await owner.write(" of ours");
  await eventually(() => owner.title()).toBe("Trees of ours");
  // The pattern replaces all up to the first bar, including the space before it, so the new names
  // end in a space: "Old apple tree " followed by "| ..." as before.
  await eventually(() => rows(member)).toEqual([
    before[0]?.replace(/^[^|]*/, "Old apple tree "),
    before[1]?.replace(/^[^|]*/, "Pear "),
    before[2],
  ]);

  // What somebody undoes themselves they see at once, also while they are in the table.
  await pressCell(owner, 1, 1);
  await owner.press("Enter");
  await owner.clicks("Board");
  await isTable(owner).toBe(false);
  await owner.press("Control+z");
  await isTable(owner).toBe(true);
});

test("a view on another page shows and writes the same rows", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Noor"));
  await newTable(device, "Plants");
  await device.newPage("Overview", "/linked");
  await device.tab.getByRole("option", { name: "Linked view" }).first().waitFor();
  await device.press("Enter");
  await device.tab.getByRole("combobox", { name: "Search for a database" }).waitFor();
  // Another begins with the same letter.
  await device.write("Plants");
  await device.press("Enter");
  await device.tab.locator(".database-source", { hasText: "Plants" }).waitFor();
  // Makes a row through the view on Overview. It is then looked for at the end of the table on
  // Plants itself.
  await device.clicks("New page");
  await device.write("Made from afar");
  await device.press("Tab");
  await device.openPage("Plants");
  await eventually(async () => (await rows(device)).at(-1)).toContain("Made from afar");
});

test("a finger carries cards, days and rows, and still scrolls and opens", async () => {
  const device = await openDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  await signUp(device, newPerson("Mina"));
  await newTable(device, "Plants");
  const { tab } = device;
  // Playwright's own touchscreen can only tap, so drags are sent through the DevTools protocol,
  // which needs Chromium.
  const fingers = await device.context.newCDPSession(tab);
  // A start or a move needs a point, and an end must come without one.
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    fingers.send("Input.dispatchTouchEvent", { type, touchPoints });
  const middleOf = async (target: ReturnType<typeof tab.locator>) => {
    // The box is measured from the window, as touch points are. With x 300 and width 200 the
    // middle would be 400, outside the 390 of the screen, so 370 is used.
    const { x, y, width, height } = (await target.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    // Of what reaches beyond the screen a finger gets at the rest.
    return { x: Math.min(x + width / 2, 370), y: y + height / 2 };
  };
  /** Rests on something for a while, and then goes to another place. */
  const carry = async (
    from: ReturnType<typeof tab.locator>,
    to: ReturnType<typeof tab.locator>,
    restMs = 500,
  ) => {
    // Both places are measured before the touch, so the finger keeps its aim even if things shift
    // under it.
    const [start, end] = [await middleOf(from), await middleOf(to)];
    await touch("touchStart", start);
    // The rest tells carrying from scrolling: half a second picks the thing up, and 0 must leave
    // it where it is.
    await tab.waitForTimeout(restMs);
    // Goes in three moves. From 20 to 120 the finger passes 40 and 80 and ends at 120.
    for (const part of [0.2, 0.6, 1])
      await touch("touchMove", {
        x: start.x + (end.x - start.x) * part,
        y: start.y + (end.y - start.y) * part,
      });
    await touch("touchEnd");
  };
  const titles = async () => (await rows(device)).map((line) => line.split(" | ")[0]);

  const [first, second, third] = await titles();
  const handles = tab.locator("tr[data-row-id] .row-handle");
  await carry(handles.nth(2), handles.nth(0));
  await eventually(titles).toEqual([third, first, second]);

  const headings = tab.locator("th[data-live-col]");
  const width = async (at: number) => (await headings.nth(at).boundingBox())?.width;
  const selectAll = tab.getByRole("button", { name: "Select all" });
  const full = await width(0);
  await carry(tab.locator(".column-resize").first(), selectAll);
  await eventually(() => width(0)).toBeLessThan(full ?? 0);

  // The corner of a cell fills those below only after a rest, too.
  const statusIn = (line: number) =>
    tab.locator("tr[data-row-id]").nth(line).locator("td[data-live-col]").nth(1);
  const statuses = async () => (await rows(device)).map((line) => line.split(" | ")[1]);
  const [now, , last] = await statuses();
  await statusIn(0).tap();
  await device.press("Escape");
  await carry(tab.locator(".fill-handle"), statusIn(1));
  // Filling from the first row to the second changes just the second, and the third keeps its own
  // status.
  await eventually(statuses).toEqual([now, now, last]);
  await carry(tab.locator(".fill-handle"), statusIn(2), 0);
  // What a finger set going scrolls on for a while.
  await tab.waitForTimeout(800);
  await eventually(statuses).toEqual([now, now, last]);

  // At the edge of the screen a heading goes on to those out of sight, and lands behind the last one.
  const frame = tab.locator(".database-table-scroll");
  // How many pixels are still hidden on the right: 700 wide, 390 shown and scrolled by 310 leaves
  // 0.
  const beyond = () =>
    frame.evaluate(({ scrollWidth, clientWidth, scrollLeft }) => scrollWidth - clientWidth - scrollLeft);
  await frame.evaluate((scrolled) => scrolled.scrollTo({ left: 0 }));
  const names = () => headings.allTextContents();
  const [title, status, due] = await names();
  const start = await middleOf(headings.nth(1));
  await touch("touchStart", start);
  // Done by hand and not with carry, because the finger has to stay at the edge, at 385 of 390,
  // until the table has scrolled to its end.
  await tab.waitForTimeout(500);
  await touch("touchMove", { x: 385, y: start.y });
  await eventually(beyond).toBeLessThan(1);
  await touch("touchEnd");
  await eventually(names).toEqual([title, due, status]);
  // Without a rest the finger scrolls, also from the border of a column.
  const before = await width(2);
  await carry(tab.locator(".column-resize").last(), tab.getByRole("button", { name: "Add property" }), 0);
  // The table stood at its right end, with less than 1 hidden, so more than 10 shows that the
  // finger scrolled it while the column kept its width.
  await eventually(beyond).toBeGreaterThan(10);
  await eventually(() => width(2)).toBe(before);

  await device.clicks("Board");
  const card = tab.locator(".board-card").first();
  // The text is kept because the first card on the board may be another one after the move.
  const moved = (await card.textContent()) ?? "";
  const column = (name: string) => tab.getByRole("region", { name, exact: true });
  await carry(card, column("In progress").locator("header"));
  await column("In progress").locator(".board-card", { hasText: moved }).waitFor();
  // Without a rest the finger scrolls.
  await carry(column("In progress").locator(".board-card").first(), column("Not started"), 0);
  await column("In progress").locator(".board-card", { hasText: moved }).waitFor();

  await device.clicks("Calendar");
  await tab.locator(".calendar-day[data-today]").getByRole("button", { name: "Add a page" }).tap();
  // The title must have the focus before writing, or the words would go elsewhere.
  await tab.locator(".row-peek-scroll .page-title-input:focus").waitFor();
  await device.write("Water them");
  await device.clicks("Close");
  const [entry, day] = [tab.locator(".calendar-entry"), tab.locator(".calendar-day").nth(8)];
  await carry(entry, day);
  await day.getByText("Water them").waitFor();
  // A short tap on the entry that was just carried must still open it.
  await entry.tap();
  await tab.locator(".row-peek-scroll .page-title-input").waitFor();
});
