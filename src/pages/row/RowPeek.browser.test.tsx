/*
 * Runs the row peek in a real browser, on a page "p" whose first block is a small database and
 * whose second is a paragraph. `TestDatabase` stands in for the real table: one button for each
 * row, which asks the context to open it. The tests then act through roles and names, and read the
 * outcome from the screen or from the data in `host`. Most changes arrive a little later, so they
 * are polled for. Setup fixes the window size and the current user, and teardown closes the host
 * and empties the slot again.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { createDatabase } from "../../model/constructors.ts";
import { setPeople } from "../../model/people.ts";
import type { DatabaseBlock, Row } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import type { BlockKindProps } from "../../seams/blockProps.ts";
import { slots } from "../../seams/slots.ts";
import { useRowOpen } from "../../seams/workspaceContexts.ts";
import { TestHost } from "../pageHostFixture.tsx";
import type { PageViewProps } from "../view/pageViewProps.ts";
// Here before the first test, which would wait for all of it.
import "./RowPeek.tsx";
import { leaveRowInPlace } from "./rowInPlace.ts";

let host: TestHost;
let emptySlot: () => void;

/** Its rows by their titles. */
function TestDatabase({ block }: BlockKindProps<DatabaseBlock>) {
  // The nearest context answers. For a database on the page of a row that is the one `RowPeek`
  // provides, so the same button also opens rows inside rows.
  const open = useRowOpen();
  return block.rows.map((row) => (
    <button
      key={row.id}
      type="button"
      data-live-row={row.id}
      data-navigates=""
      onClick={() => open?.({ blockId: block.id, rowId: row.id, mode: block.openIn })}
    >
      {`Open ${row.cells.name}`}
    </button>
  ));
}

beforeEach(async () => {
  // Several tests count on this width: it leaves room for a side peek, and the test of the handle
  // reckons with 1200 pixels.
  await screen.viewport(1200, 800);
  setPeople([], { id: "me", name: "Ann" });
  emptySlot = slots.database.fill(TestDatabase);
  host = new TestHost();
});
afterEach(() => {
  host.close();
  emptySlot();
});

/**
 * `rest` comes last and so replaces whole fields, such as all rows. The ids of the rows equal
 * their first titles, so `row("Rent")` still finds the row once its title has become "Rent!".
 */
const tasks = (rest: Partial<DatabaseBlock> = {}) =>
  createDatabase("Tasks", [], "table", {
    id: "db",
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "hours", name: "Hours", type: "number" },
      { id: "done", name: "Done", type: "checkbox" },
      { id: "due", name: "Due", type: "date" },
      { id: "who", name: "Who", type: "person" },
      { id: "made", name: "Made", type: "created_time" },
    ],
    rows: ["Rent", "Tax"].map((name): Row => ({ id: name, cells: { name }, createdAt: 1 })),
    ...rest,
  });
const open = (database: DatabaseBlock, props?: Partial<PageViewProps>) =>
  host.open(workspace([page("p", [database, paragraph("below")])]), "p", props);

/**
 * The cast holds because `open` puts the database before the paragraph.
 */
const database = () => host.page.blocks[0] as DatabaseBlock;
const row = (id: string) => database().rows.find((one) => one.id === id);
/**
 * A locator is looked up anew at each use, so it can be made before anything is open. Names match
 * in part, so this one also finds the dialog once it is called "Rent!".
 */
const peek = screen.getByRole("dialog", { name: "Rent" });
const title = peek.getByRole("textbox", { name: "Page title" });
/**
 * A row without a title has the button text "Open " with a space at its end, hence the trim. The
 * exact match keeps "Open Rent" apart from "Open Rent!".
 */
const opener = (name: string) => screen.getByRole("button", { name: `Open ${name}`.trim(), exact: true });
const chooseInMenu = async (name: string) => {
  await screen.getByRole("button", { name: "Page options" }).click();
  // An entry that can be ticked has another role than a plain one, so either is accepted.
  await screen.getByRole("menuitem", { name }).or(screen.getByRole("menuitemcheckbox", { name })).click();
};

test("a row is written like a page, its properties on top, and leads back to its place", async () => {
  open(tasks());
  await opener("Rent").click();
  await userEvent.click(title);
  // The first Enter leaves the title, and what follows becomes the first paragraph of the row.
  await userEvent.keyboard("{End}!{Enter}Pay it");
  await expect.poll(() => row("Rent")).toMatchObject({ cells: { name: "Rent!" }, updatedBy: "me" });
  await expect.poll(() => row("Rent")?.blocks).toMatchObject([{ type: "paragraph", content: "Pay it" }]);

  await userEvent.click(screen.getByRole("textbox", { name: "Hours" }));
  // Tab leaves the field. The cell must then hold the number 3, not the text "3".
  await userEvent.keyboard("3{Tab}");
  await screen.getByRole("checkbox", { name: "Done" }).click();
  await expect.poll(() => row("Rent")?.cells).toMatchObject({ hours: 3, done: true });

  await userEvent.keyboard("{Escape}");
  // The button has been renamed by the edit, and focus still has to find its way back to it.
  await expect.element(opener("Rent!")).toHaveFocus();
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
});

test("what lies over a row closes before it", async () => {
  open(tasks());
  await opener("Rent").click();
  await userEvent.click(title);
  await userEvent.keyboard("{Enter}/");
  await expect.element(screen.getByRole("listbox", { name: "Add a block" })).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("listbox")).not.toBeInTheDocument();
  await expect.element(peek).toBeVisible();
});

test("the next row takes the place and the focus of the one before", async () => {
  open(tasks({ rows: [...tasks().rows, { id: "new", cells: { name: "" }, createdAt: Date.now() }] }));
  await opener("Rent").click();
  await expect.element(peek).toBeVisible();
  // The first row is still open here: the second is opened over it, without closing in between.
  await opener("").click();
  const field = screen.getByRole("dialog", { name: "Untitled" }).getByRole("textbox", { name: "Page title" });
  await expect.element(field).toHaveFocus();
});

test("the second press of a double click does nothing to what the first one opened", async () => {
  const clicks: number[] = [];
  const note = ({ detail }: MouseEvent) => clicks.push(detail);
  // Listens in the capture phase at the document, before handlers on the elements below it can
  // stop the event.
  document.addEventListener("click", note, true);
  onTestFinished(() => document.removeEventListener("click", note, true));
  open(tasks({ openIn: "full" }));
  await opener("Rent").dblClick();
  await expect.element(peek).toBeVisible();
  await peek.getByRole("button", { name: "Back to side peek" }).click();
  await expect.element(peek).not.toHaveClass("maximized");
  // One click opened the row and one pressed "Back to side peek". Had the second press of the
  // double click come through, a 2 would stand between them.
  expect(clicks).toEqual([1, 1]);
});

test("the second of two quick taps does nothing either, where the browser does not count them", async () => {
  open(tasks({ openIn: "full" }));
  await expect.element(opener("Rent")).toBeVisible();
  // Each event is made by hand with `detail: 1`, as from a browser that doesn't count taps. Only
  // time and place can then tell that two taps belong together.
  const tap = (target: Element, clientX: number) => {
    const place = { clientX, clientY: 400, bubbles: true, cancelable: true };
    target.dispatchEvent(new PointerEvent("pointerdown", { ...place, pointerType: "touch" }));
    for (const type of ["mousedown", "click"])
      target.dispatchEvent(new MouseEvent(type, { ...place, detail: 1 }));
  };
  tap(opener("Rent").element(), 20);
  await expect.element(peek).toBeVisible();
  const clicks: Event[] = [];
  const note = (event: Event) => clicks.push(event);
  peek.element().addEventListener("click", note);
  // 10 pixels from the tap at 20 that opened the row, so it is swallowed. The next one, at 200, is
  // far enough away to count as a tap of its own.
  tap(peek.element(), 30);
  expect(clicks).toEqual([]);
  tap(peek.element(), 200);
  expect(clicks).toHaveLength(1);
});

test("a row leaves the page 240 pixels, and its handle tells how wide it is", async () => {
  // The wish for 1100 pixels is under the handle's maximum of 1200, but the window leaves only
  // 1200 - 240 = 960.
  document.documentElement.style.setProperty("--peek-user-width", "1100px");
  onTestFinished(() => void document.documentElement.style.removeProperty("--peek-user-width"));
  open(tasks());
  await opener("Rent").click();
  await expect.element(peek.getByRole("separator")).toHaveAttribute("aria-valuenow", "960");
});

test("a row that covers the page takes it out of reach, and going back closes it", async () => {
  open(tasks({ openIn: "full" }));
  await opener("Rent").click();
  await expect.element(peek).toHaveClass("maximized");
  await expect.poll(() => document.querySelector<HTMLElement>(".page-scroll")?.inert).toBe(true);
  await peek.getByRole("button", { name: "Back to side peek" }).click();
  await expect.poll(() => document.querySelector<HTMLElement>(".page-scroll")?.inert).toBe(false);
  // Beside the page the row is not in its place, so there is nothing to leave and the answer is
  // false.
  expect(leaveRowInPlace()).toBe(false);
  await peek.getByRole("button", { name: "Open as full page" }).click();
  // The poll calls the function itself until it answers true, and that same call closes the row.
  await expect.poll(leaveRowInPlace).toBe(true);
  await expect.element(peek).not.toBeInTheDocument();
});

test("a row takes the place of a page that is too narrow for both", async () => {
  await screen.viewport(820, 1180);
  const area = document.documentElement.appendChild(document.createElement("style"));
  // The page area gets narrow while the window stays 820 pixels wide. `tasks()` asks for no mode
  // here, so covering the page has to follow from the lack of room.
  area.textContent = ".page-area { max-width: 512px }";
  onTestFinished(() => area.remove());
  open(tasks());
  await opener("Rent").click();
  await expect.element(peek).toHaveClass("maximized");
});

test("a row that covers the page ends the way to it, and the menu of the page goes", async () => {
  open(tasks({ openIn: "full" }));
  const way = screen.getByRole("navigation", { name: "Breadcrumbs" }).getByRole("button");
  const pageMenu = screen.getByRole("button", { name: "Page", exact: true });
  // Seen once before the row opens, so that its absence later means something.
  await expect.element(pageMenu).toBeVisible();
  await opener("Rent").click();
  await expect.element(way.last()).toHaveTextContent("Rent");
  await expect.element(way.last()).toHaveAttribute("aria-current", "page");
  await expect.element(pageMenu).not.toBeInTheDocument();
  // Here the row lies over the bar, too.
  (way.first().element() as HTMLElement).click();
  await expect.element(peek).not.toBeInTheDocument();
  await expect.element(pageMenu).toBeVisible();
});

test("a locked row can be read only, whatever the page is", async () => {
  open(tasks({ rows: [{ id: "Rent", cells: { name: "Rent", done: false }, createdAt: 1 }] }));
  await opener("Rent").click();
  await chooseInMenu("Lock page");
  await expect.poll(() => row("Rent")?.locked).toBe(true);
  await userEvent.keyboard("{Escape}");
  // Kept as a reference for the `toBe` below, which fails even if the row is replaced by one with
  // equal values.
  const before = row("Rent");
  const cells = peek.element().querySelectorAll<HTMLElement>(".row-property-value :is(button, input)");
  // Without this the loop could run over nothing and the test would still pass.
  expect(cells.length).toBeGreaterThan(3);
  for (const cell of cells) {
    cell.focus();
    // Typing, clearing, Enter and space are tried on each control, then a click, since cells
    // differ in what makes them change or open.
    await userEvent.keyboard("x{Delete}{Enter} ");
    cell.click();
  }
  expect(document.querySelector(".floating-menu, .date-popover")).toBeNull();
  expect(row("Rent")).toBe(before);
  await peek.getByRole("button", { name: "Locked" }).click();
  await expect.poll(() => row("Rent")?.locked).toBe(false);
});

test("a hidden row shows its title alone", async () => {
  const hidden: Row = {
    id: "Rent",
    cells: { name: "Rent" },
    passwordLocked: true,
    blocks: [paragraph("secret")],
  };
  // The Unlock button is drawn only when this handler is given.
  open(tasks({ rows: [hidden] }), { onUnlockNotes: () => {} });
  await opener("Rent").click();
  await expect.element(peek.getByText("This page is locked with your notes password.")).toBeVisible();
  await expect.element(peek.getByRole("button", { name: "Unlock" })).toBeVisible();
  expect(peek.element().textContent).not.toContain("secret");
  await screen.getByRole("button", { name: "Page options" }).click();
  // A hidden row has no actions, so its menu holds the display modes alone.
  expect(screen.getByRole("menuitem", { name: "Delete from database" }).query()).toBeNull();
});

test("a template holds what the making of a page fills in, and an empty page begins with it", async () => {
  const template: Row = { id: "t", cells: { who: ["@me"] }, blocks: [paragraph("Steps")] };
  // Opens the template right away, with no button pressed. It has no name yet, so the name field
  // takes the focus.
  open(tasks({ templates: [template] }), {
    pendingPeek: { pageId: "p", blockId: "db", rowId: "t", template: true },
  });
  const dialog = screen.getByRole("dialog");
  await expect.element(dialog.getByRole("textbox", { name: "Template name" })).toHaveFocus();
  await userEvent.keyboard("Monthly");
  await expect.element(dialog.getByText("whoever makes it")).toBeVisible();
  await expect.element(dialog.getByText("Made")).not.toBeInTheDocument();
  await dialog.getByRole("button", { name: "Today" }).click();
  await expect.element(dialog.getByText("the day it's made")).toBeVisible();
  // The comparison is exact: the typed "Monthly" belongs to `templateName` and must not turn up
  // among the cells.
  await expect.poll(() => database().templates?.[0]?.cells).toEqual({ who: ["@me"], due: "@today" });

  await opener("Rent").click();
  await peek
    .getByRole("toolbar", { name: "Start from a template" })
    .getByRole("button", { name: "Monthly" })
    .click();
  // Focus moves in a timeout after the template is applied, so it has to be waited for.
  await expect.poll(() => document.activeElement?.textContent).toBe("Steps");
  expect(row("Rent")?.blocks).toMatchObject([{ content: "Steps" }]);
  expect(row("Rent")?.cells).toMatchObject({
    name: "Rent",
    who: ["me"],
    due: expect.stringMatching(/^\d{4}-/),
  });
});

test("a copy is shown in place of the row, and a deleted row closes", async () => {
  open(tasks());
  await opener("Rent").click();
  await chooseInMenu("Duplicate");
  await expect.poll(() => database().rows.map(({ cells }) => cells.name)).toEqual(["Rent", "Rent", "Tax"]);
  // Both rows are called "Rent", so only the id tells that the copy, second in the list, is the
  // one shown.
  await expect.poll(() => peek.element().getAttribute("data-live-row")).toBe(database().rows[1]?.id);
  await chooseInMenu("Delete from database");
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
  // The ids of the two first rows remain, which proves that the copy was deleted and not its
  // source.
  expect(database().rows.map(({ id }) => id)).toEqual(["Rent", "Tax"]);
});

test("a row of a database on the page of a row leads back to that one", async () => {
  // The new id has to follow the spread, or both databases would be called "db".
  const inner = { ...tasks({ rows: [{ id: "Call", cells: { name: "Call" }, createdAt: 1 }] }), id: "inner" };
  open(tasks({ rows: [{ id: "Rent", cells: { name: "Rent" }, createdAt: 1, blocks: [inner] }] }));
  await opener("Rent").click();
  await opener("Call").click();
  const call = screen.getByRole("dialog", { name: "Call" });
  await call.getByRole("textbox", { name: "Page title" }).fill("Call them");
  // The inner row is stored in the blocks of the outer one, so the edit must show up there.
  await expect.poll(() => row("Rent")?.blocks).toMatchObject([{ rows: [{ cells: { name: "Call them" } }] }]);
  // The first Escape goes back from "Call" to "Rent", the second closes "Rent".
  await userEvent.keyboard("{Escape}");
  await expect.element(peek).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
});
