import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import { registerDatabases } from "../../database/register.ts";
import type { Block, ButtonAction, DatabaseBlock, ViewBlock } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { TestHost } from "../pageHostFixture.tsx";

registerDatabases();
let host: TestHost;
beforeEach(async () => {
  await screen.viewport(1200, 800);
  host = new TestHost();
});
afterEach(() => host.close());

const send = property("Send", "button", {
  button: { label: "Send", actions: [{ id: "a", kind: "editRow", columnId: "price", value: "9" }] },
});
const source = database("orders", [property("Name", "text"), property("Price", "number"), send], [row("r")]);
const linked: ViewBlock = {
  id: "linked",
  type: "view",
  databaseId: source.id,
  layout: { id: "v", name: "Dear ones", view: "table", sort: { columnId: "price", direction: "desc" } },
};
const blocks = () => host.page.blocks as [DatabaseBlock, ViewBlock];

test("on a page without its workspace, a linked view changes the database beside it and itself", async () => {
  host.open(workspace([page("p", [source, linked])]), "p");
  const view = screen.getByRole("table").nth(1);
  await view.getByRole("button", { name: "Send" }).last().click();
  await expect.poll(() => blocks()[0].rows[0]?.cells).toEqual({ price: 9 });

  // What was deleted stays so, although the view that was sorted by it changes with it.
  await view.getByRole("columnheader", { name: "Price" }).getByRole("button").first().click();
  await screen.getByRole("button", { name: "Delete property" }).click();
  await expect.poll(() => blocks()[0].columns.map(({ name }) => name)).toEqual(["Name", "Send"]);
  expect(blocks()[1].layout).toEqual({ id: "v", name: "Dear ones", view: "table" });

  await screen.getByRole("button", { name: "List", exact: true }).last().click();
  await expect.poll(() => [blocks()[0].view, blocks()[1].layout.view]).toEqual(["table", "list"]);
});

test("on a page without its workspace, both sides of a relation are kept in step", async () => {
  const pair = (name: string, other: string, back: string) =>
    property(name, "relation", { relationDatabaseId: other, relationPairColumnId: back });
  const jobs = database("Jobs", [property("Name", "text"), pair("House", "Houses", "jobs")], [row("roof")]);
  const houses = database(
    "Houses",
    [property("Name", "text"), pair("Jobs", "Jobs", "house")],
    [row("mill", { name: "Mill" })],
  );
  host.open(workspace([page("p", [jobs, houses])]), "p");
  await screen.getByRole("button", { name: "House Empty" }).click();
  await screen.getByRole("option", { name: "Mill" }).click();
  const cells = () => (host.page.blocks as DatabaseBlock[]).map(({ rows }) => rows[0]?.cells);
  await expect.poll(cells).toEqual([{ house: ["mill"] }, { name: "Mill", jobs: ["roof"] }]);
});

test("the font of pages is that of their databases, too", async () => {
  document.documentElement.dataset.pageFont = "mono";
  host.open(workspace([page("p", [source])]), "p");
  const title = screen.getByRole("textbox", { name: "Name of the database" });
  await expect.element(title).toBeVisible();
  expect(getComputedStyle(title.element()).fontFamily).toContain("Mono");
  delete document.documentElement.dataset.pageFont;
});

test("a locked page offers only what works: words are copied, and buttons open what they lead to", async () => {
  const button = (id: string, label: string, action: ButtonAction): Block => ({
    id,
    type: "button",
    label,
    template: [paragraph("new")],
    actions: [action],
  });
  const blocks = [
    paragraph("b", "text"),
    button("add", "Add", { id: "1", kind: "insert" }),
    button("open", "Open", { id: "2", kind: "open", pageId: "other", url: "" }),
  ];
  host.open(workspace([page("p", blocks, { locked: true }), page("other")]), "p");
  const tools = screen.getByRole("toolbar", { name: "Text style" });
  // A page that is still being opened may take the selection away.
  await expect
    .poll(async () => {
      await userEvent.dblClick(screen.getByText("text", { exact: true }));
      return tools.query();
    })
    .not.toBeNull();
  const names = tools
    .getByRole("button")
    .elements()
    .map((one) => one.ariaLabel);
  expect(names).toEqual(["Copy", "Comments"]);
  const copied = vi.fn((event: ClipboardEvent) => event.clipboardData?.getData("text/plain"));
  window.addEventListener("copy", copied, { once: true });
  await tools.getByRole("button", { name: "Copy" }).click();
  expect(copied).toHaveReturnedWith("text");

  await expect
    .element(screen.getByRole("button", { name: "Add", exact: true }))
    .toHaveAttribute("data-tip", "This page is read-only, so its buttons change nothing.");
  expect(screen.getByRole("button", { name: "Configure button" }).elements()).toEqual([]);
  await screen.getByRole("button", { name: "Open", exact: true }).click();
  await expect.poll(() => host.pageId).toBe("other");
});
