import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent, page as view } from "vitest/browser";
import { createDatabase } from "../../../model/constructors.ts";
import { moveToTrash } from "../../../model/operations/trash.ts";
import type { Block, Page } from "../../../model/records.ts";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
// With the test and not while it waits: on a busy machine the development server takes long for so much code.
import "../../../pages/row/RowPeek.tsx";
import type { OpenScreen } from "../screenContext.ts";
import { openScreen } from "../screenFixture.tsx";
import { openSearchHit } from "./openSearchHit.ts";

const link: Block = { id: "link", type: "page", pageId: "sub" };
const rows = [{ id: "row", cells: {}, blocks: [link] }];
const home = page("Home", [paragraph("line", ""), createDatabase("Tasks", [], "table", { id: "db", rows })]);

let screen: OpenScreen;
let close: () => void;
beforeEach(async () => {
  await view.viewport(1200, 800);
  [screen, close] = await openScreen([home, page("sub", [], { parentId: "Home" })]);
});
afterEach(() => close());

const title = () => document.querySelector<HTMLTextAreaElement>(".page-title-input")?.value;

test("a page made in a text is linked there, and opens ready to be named", async () => {
  const line = () => document.querySelector("[data-block-id=line] .editable-text");
  await expect.poll(line).not.toBeNull();
  await userEvent.click(line() as Element);
  await userEvent.keyboard("/page");
  await expect.element(view.getByRole("option", { name: /^Page/ }).first()).toBeVisible();
  await userEvent.keyboard("{Enter}");
  await expect.poll(title).toBe("");
  await userEvent.keyboard("Below");
  await expect.poll(() => Object.values(screen.pages()).at(-1)?.title).toBe("Below");
  const made = Object.values(screen.pages()).at(-1);
  expect(screen.pages().Home?.blocks[0]).toMatchObject({ type: "page", pageId: made?.id });
});

test.each([
  ["comes back to the title", false],
  ["stays away once somebody wrote", true],
])("when a new page loses the focus to nothing, it %s", async (_, hasWritten) => {
  await expect.poll(title).toBe("Home");
  screen.actions.createPage();
  const field = document.activeElement as HTMLElement;
  expect(field.className).toContain("page-title-input");
  if (hasWritten) field.dispatchEvent(new KeyboardEvent("keydown", { key: "a", bubbles: true }));
  field.blur();
  await new Promise((resolve) => setTimeout(resolve, 120));
  expect(document.activeElement === field).toBe(!hasWritten);
});

test("a page that others delete says so, and comes back by one press", async () => {
  screen.actions.selectPage("sub");
  await expect.poll(title).toBe("sub");
  screen.store.update((now) => moveToTrash(now, "sub"), { history: "skip" });
  await expect.element(view.getByText("“sub” was moved to Trash")).toBeVisible();
  expect(screen.selectedId()).toBe("Home");
  await userEvent.click(view.getByRole("button", { name: "Restore" }));
  await expect.poll(title).toBe("sub");
});

test("undo names the page that it changes elsewhere, and leads to it", async () => {
  screen.actions.renamePage("sub", "Below");
  screen.actions.undo();
  await expect.element(view.getByText("Undone in “sub”")).toBeVisible();
  await userEvent.click(view.getByRole("button", { name: "Open" }));
  await expect.poll(title).toBe("sub");
  screen.actions.redo();
  await expect.element(view.getByText("Redone", { exact: true })).toBeVisible();
});

test("what a lock refuses is said once to somebody who writes on", async () => {
  const lock = (locked: boolean) => screen.actions.updatePage({ ...(screen.pages().sub as Page), locked });
  const write = () =>
    screen.actions.updatePage({ ...(screen.pages().sub as Page), blocks: [paragraph("new")] });
  lock(true);
  write();
  await expect.element(view.getByText("“sub” is locked. Unlock it first.")).toBeVisible();
  screen.showToast("Something else");
  write();
  await expect.element(view.getByText("Something else")).toBeVisible();
  expect(screen.pages().sub?.blocks).toHaveLength(0);
  lock(false);
});

test("a deleted row takes the page that it linked to along, and undo brings both back", async () => {
  screen.actions.updateDatabase("db", (database) => ({ ...database, rows: [] }));
  expect(screen.pages().sub).toBeUndefined();
  await expect.element(view.getByText("Moved “sub” to Trash")).toBeVisible();
  await userEvent.click(view.getByRole("button", { name: "Undo" }));
  expect(screen.pages().Home?.blocks).toEqual(home.blocks);
  expect(screen.pages().sub).toBeDefined();
});

test("words found on the page of a row open that row", async () => {
  const blocks = [paragraph("inside", "Ask about the zebra")];
  const column = { id: "name", name: "Name", type: "text" as const };
  screen.actions.updateDatabase("db", (database) => ({
    ...database,
    columns: [column],
    rows: [...rows, { id: "call", cells: { name: "Call the landlord" }, blocks }],
  }));
  openSearchHit(screen, "Home", { blockId: "db", query: "zebra" });
  await expect.element(view.getByText("Ask about the zebra")).toBeVisible();
});

test("a database found by its name is shown without looking for words on the page", () => {
  screen.actions.updateDatabase("db", (database) => ({ ...database, title: "Zebra crossings" }));
  openSearchHit(screen, "Home", { blockId: "db", query: "zebra" });
  expect(screen.memory.state.find.isOpen).toBe(false);
});

test("what is taller than the screen is shown from its top", async () => {
  const lines = Array.from({ length: 60 }, (_unused, index) => `line ${index}`).join("\n");
  const blocks = [paragraph("before", lines), paragraph("tall", lines)];
  screen.actions.updatePage({ ...(screen.pages().sub as Page), blocks });
  const scroll = vi.spyOn(Element.prototype, "scrollIntoView");
  openSearchHit(screen, "sub", { blockId: "tall", query: "" });
  await expect
    .poll(() => scroll.mock.contexts.map((element) => (element as HTMLElement).dataset.blockId))
    .toContain("tall");
  expect(scroll).toHaveBeenLastCalledWith(expect.objectContaining({ block: "start" }));
  scroll.mockRestore();
});

test("what is found in closed toggles opens them, also where the page may only be read", async () => {
  const toggle = (id: string, children: Block[]): Block => ({
    id,
    type: "toggle",
    content: id,
    open: false,
    children,
  });
  const blocks = [toggle("outer", [toggle("inner", [paragraph("hidden", "zebra")])])];
  screen.actions.updatePage({ ...(screen.pages().sub as Page), blocks, locked: true });
  openSearchHit(screen, "sub", { blockId: "hidden", query: "zebra" });
  await expect.element(view.getByText("zebra")).toBeVisible();
  expect(screen.pages().sub?.blocks).toEqual(blocks);
  screen.actions.updatePage({ ...(screen.pages().sub as Page), locked: false });
});

test("a block moved to another page says so and can be taken back", async () => {
  screen.actions.moveBlock("db", "Home", "sub");
  await expect.element(view.getByText("Moved “Tasks” to “sub”")).toBeVisible();
  expect(screen.pages().sub?.blocks[0]?.id).toBe("db");
  await userEvent.click(view.getByRole("button", { name: "Undo" }));
  expect(screen.pages().Home?.blocks).toEqual(home.blocks);
});

test("blocks that are dropped together on a page come back together", async () => {
  const blocks = [paragraph("one", "One"), paragraph("two", "Two"), paragraph("three", "Three")];
  screen.actions.updatePage({ ...(screen.pages().sub as Page), blocks });
  for (const id of ["one", "two"]) screen.actions.moveBlockToPage(id, "sub", "Home");
  await expect.element(view.getByText("Blocks moved")).toBeVisible();
  expect(screen.pages().Home?.blocks.slice(-2)).toEqual(blocks.slice(0, 2));
  await userEvent.click(view.getByRole("button", { name: "Undo" }));
  expect(screen.pages().sub?.blocks).toEqual(blocks);
});

test("what is deleted of a database can be taken back until the next change", async () => {
  screen.actions.updateDatabase("db", (database) => ({ ...database, rows: [{ id: "call", cells: {} }] }));
  const remove = () => screen.actions.updateDatabase("db", (database) => ({ ...database, rows: [] }));
  const undo = view.getByRole("button", { name: "Undo" });
  remove();
  await expect.element(view.getByText("Deleted “Untitled”")).toBeVisible();
  await userEvent.click(undo);
  expect(screen.pages().Home?.blocks[1]).toMatchObject({ rows: [{ id: "call" }] });
  await expect.element(undo).not.toBeInTheDocument();

  remove();
  await expect.element(undo).toBeVisible();
  screen.actions.renamePage("Home", "Below");
  await expect.element(undo).not.toBeInTheDocument();
});
