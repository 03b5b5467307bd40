import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as view } from "vitest/browser";
import type { AddonViewProps } from "../../../addons/api/addonApi.ts";
import { listAddonViews, registerView } from "../../../addons/host/addonState.ts";
import { hostServices } from "../../../addons/host/hostServices.ts";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import { registerDatabases } from "../../../database/register.ts";
// With the test and not while it waits: on a busy machine the development server takes long for so much code.
import "../../../database/views/DatabaseBlockView.tsx";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
import { slots } from "../../../seams/slots.ts";
import { connectAddons } from "../addons/connectAddons.ts";
import type { OpenScreen } from "../screenContext.ts";
import { openScreen } from "../screenFixture.tsx";
import type { SharedPlace } from "./place.ts";

function TestView({ params, close }: AddonViewProps) {
  return (
    <>
      {`Map of ${params}`}
      <button type="button" onClick={close}>
        Leave
      </button>
    </>
  );
}
vi.mock("../../../exchange/sharing/SharedPageView.tsx", () => ({
  SharedPageView: ({ shared }: { shared: SharedPlace }) => <main>{`From ${shared.teamId}`}</main>,
}));

registerDatabases();
slots.addonViews.fill(listAddonViews);
registerView({ key: "graph:map", addon: "graph", title: "Map", Render: TestView });
let screen: OpenScreen;
let close: () => void;

beforeEach(async () => {
  await view.viewport(1200, 800);
  [screen, close] = await openScreen(["Home", "Plan"].map((id) => page(id, [paragraph(`${id}1`)])));
  screen.memory.set({ addonViews: listAddonViews() });
});
afterEach(() => close());

const main = () => document.querySelector("main")?.textContent;
const marked = () => document.querySelector('[role="treeitem"][aria-selected="true"]')?.textContent;
const tabs = () => Array.from(document.querySelectorAll('[role="tab"]'), (tab) => tab.textContent);
const back = view.getByRole("button", { name: "Back", exact: true });

test("a view stands in front of the page of its tab until it is closed", async () => {
  screen.actions.openTab("Plan");
  screen.actions.openPlace({ kind: "view", key: "graph:map", params: "all" });
  await expect.poll(main).toContain("Map of all");
  await expect.poll(tabs).toEqual(["Home", "Map"]);
  expect([document.title, marked()]).toEqual(["Map · Ruvel", "Plan"]);
  await expect.element(view.getByRole("button", { name: "Map" })).toHaveAttribute("aria-current", "page");
  await back.click();
  await expect.poll(() => document.title).toBe("Plan · Ruvel");
  screen.actions.openPlace({ kind: "view", key: "graph:map", params: "all" });

  screen.actions.selectTab(0);
  await expect.poll(() => document.title).toBe("Home · Ruvel");
  screen.store.update(({ pages: { Plan: _gone, ...pages }, ...rest }) => ({ ...rest, pages }));
  screen.actions.selectTab(1);
  await view.getByRole("button", { name: "Leave" }).click();
  await expect.poll(() => document.title).toBe("Home · Ruvel");
});

test("a view that is opened before its add-on runs is there once that does", async () => {
  screen.actions.openPlace({ kind: "view", key: "cards:all", params: "cards" });
  await expect.element(view.getByRole("button", { name: "Back to the page" })).toBeVisible();
  const { dispose } = registerView({ key: "cards:all", addon: "cards", title: "Cards", Render: TestView });
  await expect.poll(main).toContain("Map of cards");
  dispose();
});

test("a new page comes before the view that somebody was in, and a deleted one leaves it open", async () => {
  const openMap = () => screen.actions.openPlace({ kind: "view", key: "graph:map", params: "all" });
  openMap();
  screen.actions.createPage(null, "New");
  await expect.poll(() => document.title).toBe("New · Ruvel");
  openMap();
  screen.actions.trashPage();
  await expect.poll(marked).toBe("Home");
  expect(document.title).toBe("Map · Ruvel");
});

test("a page from elsewhere takes the place of one's own, on the way back too", async () => {
  screen.actions.openPlace({ kind: "shared", teamId: "team_2", pageId: "Home" });
  await expect.poll(main).toContain("From team_2");
  expect([document.title, marked()]).toEqual(["Untitled · Ruvel", undefined]);
  screen.actions.selectPage("Plan");
  await back.click();
  await expect.poll(main).toContain("From team_2");
  await back.click();
  await expect.poll(() => document.title).toBe("Home · Ruvel");
  await expect.element(back).toBeDisabled();
  await expect.poll(marked).toBe("Home");
});

test("links to rows of a locked page tell nothing of them until the notes password is given", async () => {
  const salaries = database("Salaries", [property("Name", "text")], [row("r", { name: "Secret Sara" })]);
  const links = property("Links", "relation", { relationDatabaseId: salaries.id });
  const names = property("Names", "rollup", {
    rollup: { relationColumnId: links.id, targetColumnId: "name", fn: "show_original" },
  });
  const tasks = database("Tasks", [property("Name", "text"), links, names], [row("t", { links: ["r"] })]);
  const pages = { Tasks: page("Tasks", [tasks]), Pay: { ...page("Pay", [salaries]), passwordLocked: true } };
  screen.store.update((workspace) => ({ ...workspace, pages: { ...workspace.pages, ...pages } }));
  screen.actions.selectPage("Tasks");
  const cell = view.getByRole("button", { name: "Links Locked" });
  await cell.click();
  await expect.element(view.getByRole("button", { name: "Unlock" })).toBeVisible();
  expect(document.body.textContent).not.toContain("Sara");
  const disconnect = connectAddons(screen, { files: null, workspaceId: "personal" });
  const seenByAddons = () => JSON.stringify(hostServices.snapshot?.workspace.pages.Pay);
  expect(seenByAddons()).toContain("Salaries");
  expect(seenByAddons()).not.toContain("Sara");
  screen.memory.set({ notesUnlocked: true });
  expect(seenByAddons()).toContain("Sara");
  disconnect();
  await expect.poll(() => main()?.split("Secret Sara").length).toBe(3);
});

test("on a phone, the panel and the search stay open while another device takes the page behind them away", async () => {
  await view.viewport(390, 800);
  const [{ actions, memory, store }, panel] = [screen, view.getByRole("tree")];
  await expect.element(panel).not.toBeInTheDocument();
  actions.togglePanel();
  await expect.element(panel).toBeVisible();
  actions.toggleOverlay("palette");
  store.update(({ pages: { Home: _gone, ...pages }, ...rest }) => ({ ...rest, pages }));
  await expect.poll(() => document.title).toBe("Plan · Ruvel");
  await expect.element(panel).toBeVisible();
  expect(memory.state.overlay).toEqual({ kind: "palette" });

  // Whatever people open there closes the panel, also the page that stands there already.
  actions.selectPage("Plan");
  await expect.element(panel).not.toBeInTheDocument();
});
