import { afterEach, beforeEach, expect, test } from "vitest";
import { page as view } from "vitest/browser";
import { page, paragraph, workspace } from "../../../model/testWorkspaces.ts";
import type { CloudSync, WorkspaceSource } from "../../../store/syncContract.ts";
import { WorkspaceStoreContext } from "../../../store/workspace/useWorkspace.ts";
import { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import { hideShell, showInShell } from "../../shellFixture.tsx";
import { createScreen } from "../createScreen.ts";
import { ScreenLayout } from "../ScreenLayout.tsx";
import { type OpenScreen, ScreenContext } from "../screenContext.ts";
import { ScreenMemory } from "../screenState.ts";
import type { SharedPlace, ViewPlace } from "./place.ts";
import { type PlaceProps, placeSlots } from "./placeKinds.ts";

function TestView({ place, onClose }: PlaceProps<ViewPlace>) {
  return (
    <main>
      {`Map of ${place.params}`}
      <button type="button" onClick={onClose}>
        Leave
      </button>
    </main>
  );
}
const TestSharedPage = ({ place }: PlaceProps<SharedPlace>) => <main>{`From ${place.teamId}`}</main>;

const source: WorkspaceSource = { kind: "local", owner: "places" };
let store: WorkspaceStore;
let screen: OpenScreen;
let leave: (() => void)[];

beforeEach(async () => {
  await view.viewport(1200, 800);
  leave = [
    placeSlots.view.fill({ face: () => ({ title: "Map", icon: "" }), Screen: TestView }),
    placeSlots.shared.fill({ face: () => ({ title: "Theirs", icon: "" }), Screen: TestSharedPage }),
  ];
  store = new WorkspaceStore(source, null, {} as CloudSync);
  store.open();
  await expect.poll(() => store.workspace).not.toBeNull();
  store.update(() => workspace(["Home", "Plan"].map((id) => page(id, [paragraph(`${id}1`)]))));
  screen = createScreen(store, new ScreenMemory("", true), { isTeam: false });
  leave.push(screen.start());
  showInShell(
    <WorkspaceStoreContext value={store}>
      <ScreenContext value={screen}>
        <ScreenLayout source={source} />
      </ScreenContext>
    </WorkspaceStoreContext>,
  );
});
afterEach(() => {
  hideShell();
  store.close();
  for (const end of leave) end();
});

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

  screen.actions.selectTab(0);
  await expect.poll(() => document.title).toBe("Home · Ruvel");
  store.update(({ pages: { Plan: _gone, ...pages }, ...rest }) => ({ ...rest, pages }));
  screen.actions.selectTab(1);
  await view.getByRole("button", { name: "Leave" }).click();
  await expect.poll(() => document.title).toBe("Home · Ruvel");
});

test("a page from elsewhere takes the place of one's own, on the way back too", async () => {
  screen.actions.openPlace({ kind: "shared", teamId: "team_2", pageId: "Home" });
  await expect.poll(main).toContain("From team_2");
  expect([document.title, marked()]).toEqual(["Theirs · Ruvel", undefined]);
  screen.actions.selectPage("Plan");
  await back.click();
  await expect.poll(main).toContain("From team_2");
  await back.click();
  await expect.poll(() => document.title).toBe("Home · Ruvel");
  await expect.element(back).toBeDisabled();
  await expect.poll(marked).toBe("Home");
});

test("what has no room yet cannot be opened", () => {
  leave.shift()?.();
  screen.actions.openPlace({ kind: "view", key: "graph:map" });
  expect(screen.memory.state.navigation.tabs[0]?.view).toBeNull();
});
