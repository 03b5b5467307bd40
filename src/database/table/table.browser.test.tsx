import { flushSync } from "react-dom";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { AccountContext, type AccountContextValue } from "../../cloud/account/accountContext.ts";
import { setTranslation } from "../../i18n/localize.ts";
import { selectView } from "../../model/blocks/savedViews.ts";
import type { CellValue, DatabaseBlock, DatabaseLayout, ViewLayout } from "../../model/records.ts";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "../views/DatabaseBlockView.tsx";
import { cellClipboardType } from "./pasteCells.ts";

let host: TestDatabases;
const notify = vi.fn();
afterEach(() => {
  host.close();
  notify.mockClear();
  window.scrollTo(0, 0);
  document.documentElement.removeAttribute("dir");
});

/** Shows a table of a title, a text and a number, with a text of the page on either side. */
async function show(
  rows: readonly [title: string, note: string, count: CellValue][],
  settings: Partial<DatabaseBlock> = {},
) {
  const tasks = database(
    "Tasks",
    [property("Name", "text"), property("Note", "text"), property("Count", "number")],
    rows.map(([name, note, count], index) => row(`r${index + 1}`, { name, note, count })),
    settings,
  );
  host = new TestDatabases(tasks);
  const beside = (name: string) => (
    <div
      contentEditable
      suppressContentEditableWarning
      role="textbox"
      tabIndex={0}
      aria-label={name}
      data-editable="true"
    />
  );
  host.show(() => (
    <AccountContext value={{ notify } as Partial<AccountContextValue> as AccountContextValue}>
      {beside("Before")}
      <DatabaseBlockView
        block={host.get("Tasks")}
        onUpdate={(change) => host.update("Tasks", change)}
        onRemove={() => {}}
      />
      {beside("After")}
    </AccountContext>
  ));
  await expect.element(page.getByRole("table")).toBeVisible();
  // Long tables draw what is in sight first.
  const drawn = () => document.querySelectorAll("tr[data-row-id]").length;
  if (rows.length > 10) await expect.poll(drawn).toBe(Math.min(rows.length, 50));
}

const three: [string, string, CellValue][] = [
  ["One", "a", 1],
  ["Two", "b", 2],
  ["Three", "c", 3],
];

const layout = (name: string, view: DatabaseLayout): ViewLayout => ({ id: name, name, view });

/** What the rows hold, such as "One a 1 / Two b 2". */
const stored = () =>
  host
    .get("Tasks")
    .rows.map(({ cells }) => Object.values(cells).join(" ").trim())
    .join(" / ");

const cellAt = (line: number, column: number) => {
  const found = document.querySelectorAll<HTMLTableRowElement>("tr[data-row-id]")[line - 1]?.cells[column];
  if (!found) throw new Error(`No cell ${line}, ${column}`);
  return found;
};

/** A press on the edge takes the cell, one inside goes on into its field. */
const pressEdge = (line: number, column: number) =>
  userEvent.click(page.elementLocator(cellAt(line, column)), { position: { x: 3, y: 3 } });

/** Where the keyboard is: a cell as "line column", or the name of a text beside the table. */
function focused(): string {
  const { activeElement } = document;
  const cell = activeElement?.closest("td");
  const line = cell?.closest<HTMLTableRowElement>("tr[data-row-id]");
  if (!cell || !line) return activeElement?.getAttribute("aria-label") ?? "nowhere";
  return `${[...document.querySelectorAll("tr[data-row-id]")].indexOf(line) + 1} ${cell.cellIndex}`;
}

test.each([
  [
    "Tab writes on from cell to cell, and into the next row",
    [1, 2],
    "x{Tab}5{Tab}New{Tab}y",
    "One x 5 / New y 2 / Three c 3",
    "2 2",
  ],
  [
    "Shift and Tab go back",
    [2, 1],
    "{Enter}{Shift>}{Tab}{Tab}{/Shift}z",
    "One z 1 / Two b 2 / Three c 3",
    "1 2",
  ],
  ["Enter goes down the column", [1, 3], "7{Enter}8{Enter}9{Enter}", "One a 7 / Two b 8 / Three c 9", "3 3"],
  [
    "Enter in the last title leaves it at its button",
    [2, 1],
    "{Enter}x{Enter}y{Enter}",
    "One a 1 / x b 2 / y c 3",
    "3 1",
  ],
  ["arrows leave the table at its ends", [3, 2], "z{ArrowDown}", "One a 1 / Two b 2 / Three z 3", "After"],
  [
    "arrows go from cell to cell while none is written in",
    [1, 1],
    "{ArrowDown}{ArrowRight}x{Tab}",
    "One a 1 / Two x 2 / Three c 3",
    "2 3",
  ],
  [
    "Escape goes back to the cell, and Delete empties it",
    [1, 2],
    "{Enter}{Escape}{Delete}",
    "One  1 / Two b 2 / Three c 3",
    "1 2",
  ],
  [
    "a row can be added below while one is written",
    [1, 2],
    "x{Control>}{Enter}{/Control}New{Tab}y{Tab}",
    "One x 1 / New y / Two b 2 / Three c 3",
    "2 3",
  ],
  [
    "a row that is deleted leads on to the next",
    [2, 2],
    "{Enter}{Control>}{Shift>}{Backspace}{/Shift}{/Control}x{Tab}",
    "One a 1 / Three x 3",
    "2 3",
  ],
  [
    "a row is carried past the next one, with the keyboard in it",
    [1, 2],
    "{Enter}x{Control>}{Shift>}{ArrowDown}{/Shift}{/Control}",
    "Two b 2 / One x 1 / Three c 3",
    "2 2",
  ],
  [
    "arrows go on from a cell in which nothing is written yet",
    [1, 1],
    "{Enter}New{Tab}{ArrowRight}7{Enter}{ArrowLeft}x{Tab}",
    "New a 7 / Two x 2 / Three c 3",
    "2 3",
  ],
  [
    "all text of a cell is selected first, then all cells of the table",
    [2, 2],
    "{Enter}{ArrowRight}{Control>}a{/Control}z{Control>}aa{/Control}{Delete}7{Tab}",
    " / 7 / ",
    "3 1",
  ],
  [
    "who selects all in a cell that was just entered, or is empty, writes on there",
    [1, 2],
    "x{Tab}{Control>}a{/Control}5{Enter}{Backspace}{Control>}a{/Control}6{Tab}",
    "One x 5 / Two b 6 / Three c 3",
    "3 1",
  ],
  [
    "Delete empties all selected cells, and Escape selects one again",
    [1, 2],
    "{Shift>}{ArrowRight}{ArrowDown}{/Shift}{Delete}{Escape}x{Tab}",
    "One x / Two / Three c 3",
    "1 3",
  ],
])("%s", async (_name, [line = 1, column = 1], keys, expected, place) => {
  await show(three);
  await pressEdge(line, column);
  await userEvent.keyboard(keys);
  await expect.poll(stored).toBe(expected);
  await expect.poll(focused).toBe(place);
});

test("the keyboard goes on beyond the rows that are drawn at first", async () => {
  await show(Array.from({ length: 60 }, (_, index) => [`Row ${index + 1}`, "", ""]));
  await pressEdge(50, 2);
  await userEvent.keyboard("last{Enter}next{Enter}");
  await expect
    .poll(() =>
      host
        .get("Tasks")
        .rows.slice(49, 51)
        .map(({ cells }) => cells.note),
    )
    .toEqual(["last", "next"]);
  await expect.poll(focused).toBe("52 2");
});

test("only rows near the window are painted while it rests, and all as soon as it scrolls", async () => {
  const rows = Array.from({ length: 120 }, (_, index): [string, string, CellValue] => [
    `Row ${index}`,
    "",
    0,
  ]);
  await show(rows);
  const isPainted = (line: number) =>
    getComputedStyle(cellAt(line, 1).parentElement as Element).clipPath === "none";
  await expect.poll(() => isPainted(50)).toBe(false);
  expect(isPainted(1)).toBe(true);
  await page.getByRole("button", { name: /Load more/ }).click();
  await expect.poll(() => isPainted(100)).toBe(false);
  cellAt(100, 1).scrollIntoView();
  await new Promise(requestAnimationFrame);
  expect([1, 50, 100].map(isPainted)).toEqual([true, true, true]);
  await expect.poll(() => isPainted(1), { timeout: 5000 }).toBe(false);
  expect(isPainted(100)).toBe(true);
});

test("the names of the properties stay in sight, and still open their menus", async () => {
  await show(Array.from({ length: 50 }, (_, index) => [`Row ${index + 1}`, "", ""]));
  const name = () => [...document.querySelectorAll<HTMLElement>(".stuck-headings button")][1];
  window.scrollTo(0, 0);
  await expect.poll(() => name()?.checkVisibility()).toBe(false);
  await pressEdge(40, 2);
  await expect.poll(() => name()?.checkVisibility()).toBe(true);
  expect(name()?.getBoundingClientRect().top).toBe(0);
  expect(name()?.getBoundingClientRect().left).toBe(cellAt(40, 2).getBoundingClientRect().left);
  name()?.click();
  await expect.element(page.getByRole("textbox", { name: "Property name" })).toHaveValue("Note");
});

test("new rows below more than are drawn are written like any others, and stay in sight", async () => {
  await show(Array.from({ length: 70 }, (_, index) => [`Row ${index + 1}`, "", ""]));
  await page.getByRole("button", { name: "New page" }).click();
  await userEvent.keyboard("First{Enter}Second{Enter}");
  const titles = () => host.get("Tasks").rows.map(({ cells }) => cells.name);
  await expect.poll(() => titles().slice(69, 72)).toEqual(["Row 70", "First", "Second"]);
  (document.activeElement as HTMLElement).blur();
  await expect.element(page.getByText("Second", { exact: true })).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Load more · 20 more" })).toBeVisible();
});

test("a list of titles typed with Enter between them becomes a row for each", async () => {
  await show(three);
  await pressEdge(3, 1);
  await userEvent.keyboard("{Enter}First{Enter}Second{Enter}Third{Enter}");
  await expect.poll(stored).toBe("One a 1 / Two b 2 / First c 3 / Second / Third");
  await expect.poll(focused).toBe("5 1");
  // Elsewhere a title keeps what stands there.
  document.querySelector<HTMLElement>("[data-row-title]")?.focus();
  await userEvent.keyboard("ly{Tab}");
  await expect.poll(stored).toMatch(/^Onely a 1/);
});

test("Enter leads on from the title of a new row to another one, and over no title below", async () => {
  await show(three);
  await pressEdge(1, 1);
  await userEvent.keyboard("{Control>}{Enter}{/Control}New{Enter}Newer{Enter}");
  await expect.poll(stored).toBe("One a 1 / New / Newer / Two b 2 / Three c 3");
});

test("the arrows and the sort go on when undo takes a new row away", async () => {
  await show(three);
  const undo = ({ key }: KeyboardEvent) =>
    key === "z" && host.update("Tasks", (tasks) => ({ ...tasks, rows: tasks.rows.toSpliced(1, 1) }));
  window.addEventListener("keydown", undo);
  await pressEdge(1, 1);
  await userEvent.keyboard("{Control>}{Enter}z{/Control}");
  window.removeEventListener("keydown", undo);
  await expect.poll(stored).toBe("One a 1 / Two b 2 / Three c 3");
  await expect.poll(focused).toBe("1 1");
  host.update("Tasks", (tasks) => ({ ...tasks, sort: { columnId: "count", direction: "desc" } }));
  await expect.poll(() => cellAt(1, 1).textContent).toContain("Three");
});

test("a line break shows as a blank in a field of one line, and stays when somebody writes there", async () => {
  await show([["Two\r\nlines", "a\nb\nc", 1]]);
  await pressEdge(1, 1);
  await userEvent.keyboard("{F2}!{Tab}");
  await expect.element(page.getByRole("textbox", { name: "Note" })).toHaveValue("a b c");
  await userEvent.keyboard("{End}!{Home}{ArrowRight}{Delete}{Tab}");
  await expect.poll(stored).toBe("Two\nlines! ab\nc! 1");
});

test("a row keeps its place while it is written, whatever the filter and the sort say", async () => {
  await show(three, {
    sort: { columnId: "note", direction: "asc" },
    filters: [{ id: "f", columnId: "note", operator: "not_contains", value: "z" }],
  });
  await pressEdge(2, 2);
  await userEvent.keyboard("{Enter}zebra{Tab}9{Tab}");
  await expect.poll(stored).toBe("One a 1 / Two zebra 9 / Three c 3");
  expect(document.querySelectorAll("tr[data-row-id]")).toHaveLength(2);
});

test("a row changes its group once it is written, or takes the keyboard along when something is chosen", async () => {
  await show(three, { groupColumnId: "note" });
  await pressEdge(1, 2);
  await userEvent.keyboard("{Enter}x");
  await expect.poll(stored).toBe("One x 1 / Two b 2 / Three c 3");
  await userEvent.keyboard("yz");
  await expect.poll(focused).toBe("1 2");
  await userEvent.keyboard("{ArrowDown}");
  await expect.poll(stored).toBe("One xyz 1 / Two b 2 / Three c 3");
  await expect.poll(() => cellAt(3, 1).textContent).toContain("One");

  host.update("Tasks", (tasks) => ({
    ...tasks,
    columns: tasks.columns.with(1, { ...property("Note", "status"), options: ["b", "c", "xyz"] }),
  }));
  await expect.poll(() => cellAt(1, 2).querySelector(".tag")).not.toBeNull();
  await pressEdge(1, 2);
  await userEvent.keyboard("xy{Enter}");
  await expect.poll(() => cellAt(3, 1).textContent).toContain("Two");
  await expect.poll(focused).toBe("3 2");
});

test("another layout shows what is in sight first, and the rest right after", async () => {
  await show(Array.from({ length: 50 }, (_, index) => [`Row ${index}`, "", ""]));
  const change = (view: DatabaseLayout) => host.update("Tasks", (tasks) => ({ ...tasks, view }));
  change("list");
  await expect.poll(() => document.querySelectorAll("[data-live-row]").length).toBe(50);
  const lines = () => document.querySelectorAll("tr[data-row-id]").length;
  flushSync(() => change("table"));
  expect(lines()).toBe(20);
  await expect.poll(lines).toBe(50);
});

test("whoever writes keeps the table until they leave it, and finds no open field when it comes back", async () => {
  await show(three, { views: [layout("Table", "table"), layout("Board", "board")], activeViewId: "Table" });
  const othersChoose = (id: string) => host.update("Tasks", (tasks) => selectView(tasks, id));
  await pressEdge(1, 1);
  await userEvent.keyboard("{Enter}One, ");
  othersChoose("Board");
  await userEvent.keyboard("two{Enter}Three{Tab}more{Enter}");
  await expect.poll(stored).toBe("One, two a 1 / Three more 2 / Three c 3");
  expect(focused()).toBe("3 2");
  await userEvent.click(page.getByRole("textbox", { name: "After" }));
  await expect.element(page.getByRole("table")).not.toBeInTheDocument();
  expect(host.get("Tasks").activeViewId).toBe("Board");

  // A new layout of this very view, while a title is open that nobody writes in.
  othersChoose("Table");
  await expect.element(page.getByRole("table")).toBeVisible();
  await pressEdge(1, 1);
  await userEvent.keyboard("{Enter}");
  const change = (view: DatabaseLayout) => host.update("Tasks", (tasks) => ({ ...tasks, view }));
  change("list");
  await userEvent.keyboard("Alone");
  await userEvent.click(page.getByRole("textbox", { name: "After" }));
  await expect.element(page.getByRole("table")).not.toBeInTheDocument();
  change("table");
  await expect.element(page.getByRole("table")).toBeVisible();
  expect(focused()).toBe("After");
  expect(stored()).toBe("Alone a 1 / Three more 2 / Three c 3");
});

test("the keyboard stays in the database when what it was on ends", async () => {
  await show(three);
  const chosen = () => document.activeElement?.closest('[role="tab"][aria-selected="true"]')?.textContent;
  await userEvent.click(page.getByRole("button", { name: "Add a view" }));
  await userEvent.dblClick(page.getByRole("tab", { name: "View 2" }));
  await userEvent.keyboard("Tall{Enter}");
  expect(chosen()).toBe("Tall");
  await userEvent.click(page.getByRole("button", { name: "Delete view Tall" }));
  expect(chosen()).toBe("Table");
  await userEvent.click(page.getByRole("button", { name: "Count" }));
  await userEvent.click(page.getByRole("button", { name: "Hide in view" }));
  await expect.element(page.getByRole("button", { name: "Note" })).toHaveFocus();
  await userEvent.click(page.getByRole("button", { name: "Select all" }));
  await userEvent.click(page.getByRole("button", { name: "Delete", exact: true }));
  expect(stored()).toBe("");
  expect(focused()).toBe("Select all");
});

test("a heading is carried past the next one, but never before the title", async () => {
  await show(three);
  const heading = page.getByRole("button", { name: "Count", exact: true });
  heading.element().focus();
  await userEvent.keyboard("{Control>}{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}{/Control}");
  await expect.poll(() => host.get("Tasks").columns.map(({ id }) => id)).toEqual(["name", "count", "note"]);
  await expect.element(heading).toHaveFocus();
});

/** Copies or pastes as browsers do: into what has the focus. */
function clip(type: "copy" | "cut" | "paste", data: Record<string, string> = {}) {
  const clipboardData = new DataTransfer();
  for (const [format, text] of Object.entries(data)) clipboardData.setData(format, text);
  const event = new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true });
  (document.activeElement ?? document.body).dispatchEvent(event);
  return { isTaken: event.defaultPrevented, data: clipboardData };
}

test("Enter in the name of a new relation makes it, though the panel belongs to the table", async () => {
  await show(three);
  await page.getByRole("button", { name: "Add property" }).click();
  await page.getByRole("button", { name: "Relation", exact: true }).click();
  await page.getByRole("option", { name: "Tasks" }).click();
  await page.getByRole("button", { name: "Related to" }).click();
  await page.getByRole("button", { name: "No database" }).click();
  await page.getByRole("option", { name: "Tasks" }).click();
  await page.getByRole("textbox", { name: "Property name" }).fill("Part of");
  await userEvent.keyboard("{Enter}");
  await expect
    .poll(() => host.get("Tasks").columns.at(-1))
    .toMatchObject({
      name: "Part of",
      relationDatabaseId: "Tasks",
    });
});

test("the types of a new property are found by the name that the interface shows", async () => {
  setTranslation((text) => (text === "Checkbox" ? "مربع اختيار" : undefined));
  await show(three);
  await page.getByRole("button", { name: "Add property" }).click();
  await page.getByRole("button", { name: "Search types" }).click();
  await page.getByRole("textbox", { name: "Search property types" }).fill("إختيار");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => host.get("Tasks").columns.at(-1)?.type).toBe("checkbox");
  setTranslation(() => undefined);
});

test("a copied cell is pasted as it is, or as its text where that does not fit", async () => {
  await show(three);
  await pressEdge(3, 3);
  const { data } = clip("copy");
  const copied = {
    "text/plain": data.getData("text/plain"),
    [cellClipboardType]: data.getData(cellClipboardType),
  };
  expect(copied).toEqual({ "text/plain": "3", [cellClipboardType]: '{"type":"number","value":3}' });
  await pressEdge(1, 3);
  clip("paste", copied);
  await pressEdge(1, 2);
  clip("paste", copied);
  await expect.poll(stored).toBe("One 3 3 / Two b 2 / Three c 3");
});

test("lines fill the rows below, a field takes them itself, and a range from a spreadsheet arrives whole", async () => {
  await show(three);
  await pressEdge(2, 3);
  expect(clip("paste", { "text/plain": "1,200\nnone\n3" }).isTaken).toBe(true);
  await expect.poll(stored).toBe("One a 1 / Two b 1200 / Three c 3");
  expect(notify).toHaveBeenCalledExactlyOnceWith("Only a number fits this property.", "error");
  await userEvent.keyboard("{Enter}");
  expect(clip("copy").isTaken).toBe(false);
  for (const text of ["7", "7\n "]) expect(clip("paste", { "text/plain": text }).isTaken).toBe(false);
  expect(clip("paste", { "text/plain": "5\r\n6" }).isTaken).toBe(true);
  await expect.poll(stored).toBe("One a 1 / Two b 5 / Three c 6");
  expect(notify).toHaveBeenCalledOnce();
  expect(clip("paste", { "text/plain": "$1,200\nfor 12 months" }).isTaken).toBe(true);
  expect(notify).toHaveBeenCalledTimes(2);
  expect(clip("paste", { "text/plain": "7\tnew\n8\tnewer" }).isTaken).toBe(true);
  await expect.poll(stored).toBe("One a 1 / Two b 7 new / Three c 8 newer");
  await expect.element(page.getByRole("button", { name: "Text 3" })).toBeVisible();
  await pressEdge(2, 2);
  await userEvent.keyboard("{Enter}");
  expect(clip("paste", { "text/plain": "7\n8" }).isTaken).toBe(false);
  expect(clip("paste", { "text/plain": "7\n8\n" }).isTaken).toBe(true);
  await expect.poll(stored).toBe("One a 1 / Two 7 7 new / Three 8 8 newer");
});

test("lines reach the rows that are not drawn yet", async () => {
  await show(Array.from({ length: 60 }, (_, index) => [`Row ${index + 1}`, "", ""]));
  await pressEdge(1, 3);
  clip("paste", { "text/plain": Array.from({ length: 60 }, (_, index) => index).join("\n") });
  await expect.poll(() => host.get("Tasks").rows.at(-1)?.cells.count).toBe(59);
});

test("selected cells are cut and pasted as they are, and one value goes into all of them", async () => {
  await show(three);
  const fieldAt = (line: number, column: number) =>
    page.elementLocator(cellAt(line, column).querySelector("input") as Element);
  // From the text of one cell to the number of another: no letters are selected on the way.
  await userEvent.dragAndDrop(fieldAt(1, 2), fieldAt(2, 3));
  const { data } = clip("cut");
  expect(data.getData("text/plain")).toBe("a\t1\nb\t2");
  expect(data.getData("text/html")).toBe(
    "<table><tr><td>a</td><td>1</td></tr><tr><td>b</td><td>2</td></tr></table>",
  );
  await expect.poll(stored).toBe("One / Two / Three c 3");
  const copied = Object.fromEntries(data.types.map((type) => [type, data.getData(type)]));
  await pressEdge(2, 2);
  clip("paste", copied);
  await expect.poll(stored).toBe("One / Two a 1 / Three b 2");

  await userEvent.click(fieldAt(3, 3), { modifiers: ["Shift"] });
  clip("paste", { "text/plain": "7" });
  await expect.poll(stored).toBe("One / Two 7 7 / Three 7 7");
});

test("the bar of selected rows counts none that others deleted", async () => {
  await show(three);
  for (const line of [1, 2])
    await page.elementLocator(cellAt(line, 0).querySelector(".row-select") as Element).click();
  await expect.element(page.getByText("2 selected")).toBeVisible();
  const keep = (id: string) =>
    host.update("Tasks", (tasks) => ({ ...tasks, rows: tasks.rows.filter((row) => row.id === id) }));
  keep("r1");
  await expect.element(page.getByText("1 selected")).toBeVisible();
  keep("");
  await expect.element(page.getByRole("toolbar", { name: "Selected rows" })).not.toBeInTheDocument();
});

test("the fill handle takes what was written a moment before", async () => {
  await show(three);
  await pressEdge(1, 2);
  await userEvent.keyboard("{Enter}new");
  const { x, y } = cellAt(2, 2).getBoundingClientRect();
  const point = { bubbles: true, clientX: x + 9, clientY: y + 9 };
  document.querySelector(".fill-handle")?.dispatchEvent(new PointerEvent("pointerdown", point));
  // The press leaves the field only after that.
  (document.activeElement as HTMLElement).blur();
  for (const type of ["pointermove", "pointerup"]) window.dispatchEvent(new PointerEvent(type, point));
  await expect.poll(stored).toBe("One new 1 / Two new 2 / Three c 3");
});

test("the fill handle counts on, and a press elsewhere lets go of the cell", async () => {
  await show(three.map(([name, note], index) => [name, note, index === 2 ? 5 : ""]));
  await pressEdge(3, 3);
  const handle = document.querySelector(".fill-handle");
  if (!handle) throw new Error("The active cell has no handle");
  await userEvent.dragAndDrop(page.elementLocator(handle), page.elementLocator(cellAt(1, 3)));
  await expect.poll(stored).toBe("One a 3 / Two b 4 / Three c 5");
  await userEvent.click(page.getByRole("textbox", { name: "After" }));
  expect(document.querySelector(".fill-handle")).toBeNull();
});

test.each([
  ["from left to right", "ltr"],
  ["from right to left", "rtl"],
])("a column is widened outwards in a table that runs %s", async (_name, direction) => {
  document.documentElement.dir = direction;
  await show(three);
  const next = page.getByRole("columnheader", { name: "Count" });
  const { width } = next.element().getBoundingClientRect();
  await userEvent.dragAndDrop(page.getByRole("separator", { name: "Resize Note" }), next, {
    targetPosition: { x: direction === "ltr" ? 50 : width - 50, y: 10 },
  });
  await expect.poll(() => host.column("Tasks", "note").width).toBeGreaterThan(245);
  expect(host.column("Tasks", "note").width).toBeLessThan(255);
});

test("the rows stay where they are when a page opens beside them", async () => {
  await show(three);
  const view = document.querySelector<HTMLElement>(".database-view");
  if (!view) throw new Error("No database is shown");
  const rowTop = () => cellAt(1, 1).getBoundingClientRect().top;
  view.style.width = "760px";
  const before = rowTop();
  view.style.width = "325px";
  expect(rowTop()).toBe(before);
});

test("what formulas make of today follows the clock, also over night", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2027, 2, 10, 22) });
  const formula = { formula: 'formatDate(today(), "YYYY-MM-DD")' };
  await show([["One", "a", 1]], {
    columns: [property("Name", "text"), property("Day", "formula", formula)],
  });
  await expect.element(page.getByText("2027-03-10")).toBeVisible();
  vi.setSystemTime(new Date(2027, 2, 11, 10));
  flushSync(() => document.dispatchEvent(new Event("visibilitychange")));
  vi.useRealTimers();
  await expect.element(page.getByText("2027-03-11")).toBeVisible();
});
