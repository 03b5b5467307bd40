/*
 * Drives ModuleBlock in a browser: draw puts a block and some notes in place, a test presses and
 * types, and then it looks at the page or at what the block holds. Page plays the app around a
 * tile: it applies each patch to the shared block and shows the outcome. The order counts, because
 * beforeEach has to make the root and the context before draw uses them, and draw sets the block
 * before it renders.
 */
import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import { notesOf, notesWith, tasks } from "../../../database/engine/modules/moduleFixture.ts";
import { page as notesPage } from "../../../model/workspaceFixture.ts";
import type { AddonBlockOf, AddonBlockPatch, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { type FakeContext, fakeContext, patched } from "../../api/contextFixture.ts";
import manifest from "../manifest.json";
import { ModuleBlock } from "./ModuleBlock.tsx";

type Tile = AddonBlockOf<ModuleConfig>;

let root: Root;
let context: FakeContext;
/** The block as the page holds it. */
let block: Tile;
/**
 * Set again by each render of Page, so it closes over the state setter of the mounted component.
 */
let change: (patch: AddonBlockPatch<ModuleConfig>) => void;

function Page({ readOnly }: { readOnly: boolean }) {
  // Only the first render takes the block from outside. After that the tile changes through change
  // alone, so a test can assign block without the screen following.
  const [shown, setShown] = useState(block);
  // The patch works on the shared block and not on what is shown, so patches that arrive before
  // the next render build on each other.
  change = (patch) => {
    block = patched(block, patch);
    setShown(block);
  };
  return (
    <ModuleBlock
      {...{ block: shown, readOnly, context }}
      pageId="page"
      theme="light"
      onChange={(patch) => change(patch as AddonBlockPatch<ModuleConfig>)}
      files={{ upload: async () => "", toDataUrl: async (reference) => reference }}
      expanded={false}
      setExpanded={() => {}}
      openExternal={() => {}}
    />
  );
}

/**
 * Takes data of any shape, so that tests can also pass what is not a valid configuration, such as
 * an unknown module.
 */
function draw(data: unknown, notes: Partial<WorkspaceSnapshot>, readOnly = false): void {
  const own = { type: "addon", addon: "modules", kind: "module", schemaVersion: 1 } as const;
  block = { id: "tile", ...own, data: data as ModuleConfig, text: "" };
  context.show(notes);
  root.render(<Page readOnly={readOnly} />);
}

beforeEach(() => {
  context = fakeContext(manifest as Partial<FakeContext["manifest"]>);
  root = createRoot(document.body.appendChild(document.createElement("div")));
});
// Unmounting comes first, so that React cleans up while its nodes are still in the page.
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/**
 * An exact match is needed because names match by part otherwise: "Connect" would also find
 * "Reconnect".
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const openSettings = async (entry: string) => {
  await button("Module options").click();
  await page.getByRole("menuitem", { name: entry }).click();
};
/**
 * Roses stand second but are due first, so a countdown that shows them has gone by date and not by
 * order.
 */
const garden = tasks(["Peas 2030-06-20", "Roses 2030-06-18"], { title: "Garden" });

test("a block without a kind asks for one, and is connected with one press", async () => {
  // No kind is called "weather", so the tile asks for one as if it held nothing.
  draw({ module: "weather" }, notesWith(garden));
  await page.getByText("Days left until the next date in a database.").click();
  expect(block).toMatchObject({ data: { v: 1, module: "countdown" }, text: "Countdown" });
  await button("Use Garden?").click();
  await expect.element(page.getByText("Roses")).toBeVisible();
  expect(block.text).toBe("Countdown · Garden");

  await page.getByText("Roses").click();
  // The rows count from r0, so Roses, the second task, are r1.
  expect(context.requests.at(-1)).toEqual(["navigate", "page_tasks", { blockId: "tasks", rowId: "r1" }]);
});

test.each([
  [{ kind: "database", databaseId: "tasks" }, 1],
  [{ kind: "todos", pageId: "page_tasks" }, 0],
])("a tile over %o becomes another kind: %i", async (source, offers) => {
  draw({ module: "progress", source }, notesWith(garden));
  await button("Module options").click();
  // Waiting for an entry that both cases have shows that the menu is open. Without it, a count of
  // 0 could just mean that nothing was drawn yet.
  await expect.element(page.getByRole("menuitem", { name: "Connect…" })).toBeVisible();
  expect(page.getByRole("menuitem", { name: "Change to Number" }).elements()).toHaveLength(offers);
});

test("a name and Enter connect a database", async () => {
  // Gets its own id, because the fixture would give it the one that Garden has.
  const kitchen = { ...tasks([], { title: "Kitchen" }), id: "kitchen" };
  draw({ module: "number" }, notesWith(kitchen, garden));
  await openSettings("Connect…");
  const search = page.getByRole("textbox", { name: "Find a database" });
  // Nothing matches this, so Enter must leave the tile without a source. "gar" then finds Garden
  // and not Kitchen.
  await search.fill("balcony");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("No matching databases")).toBeVisible();
  expect(block.data?.source).toBeUndefined();
  await search.fill("gar");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => block.data?.source).toMatchObject({ kind: "database", databaseId: "tasks" });
});

test("changes that come at the same moment are all kept", async () => {
  draw({ module: "progress", source: { kind: "database", databaseId: "tasks" } }, notesWith(garden));
  await openSettings("Connect…");
  const title = page.getByRole("textbox", { name: "Title" });
  await title.fill("Beds");
  // Somebody else chooses a style while this device still shows the tile without it.
  block = patched(block, ({ data }) => ({ data: data && { ...data, options: { style: "tree" } } }));
  await userEvent.type(title, "!");
  // Both survive only if the title is set on the newest data. A change built from the
  // configuration on screen would write it back without the style.
  expect(block.data).toMatchObject({ title: "Beds!", options: { style: "tree" } });
});

test("what the notes password hides is neither offered nor named", async () => {
  // Garden lies on a page behind the notes password, and the notes start out locked.
  const hidden = notesPage("secret", [garden], { passwordLocked: true });
  const notes = notesOf([hidden], { notesUnlocked: false });
  draw({ module: "number" }, notes);
  await button("Connect").click();
  await expect.element(page.getByText("No databases yet")).toBeVisible();

  context.show({ notesUnlocked: true });
  await page.getByRole("button", { name: /^Garden/ }).click();
  await expect.element(page.getByText("Garden").first()).toBeVisible();
  // Even when connected while the notes are open, the stored text stays "Number" instead of
  // "Number · Garden", since search reads that text.
  expect(block.text).toBe("Number");
});

test("an agenda loses a deleted database only when somebody takes it away", async () => {
  const items = [
    { databaseId: "gone", dateId: "date" },
    { databaseId: "tasks", dateId: "date" },
  ];
  draw({ module: "agenda", source: { kind: "databases", items } }, notesWith(garden));
  await button("Reconnect").click();
  // Opening the dialog alone must not drop the entry whose database is gone.
  expect(block.data?.source).toEqual({ kind: "databases", items });
  await page.getByRole("dialog").getByText("Source not found").click();
  await button("Remove").click();
  expect(block.data?.source).toEqual({ kind: "databases", items: items.slice(1) });
  await button("Remove Garden").click();
  // With its last entry taken away, the agenda loses the whole source instead of keeping an empty
  // list.
  expect(block.data).not.toHaveProperty("source");
});

test("Escape closes the settings and nothing behind them", async () => {
  const escapes: string[] = [];
  // Listens on the window, which a key press reaches last. The list stays empty only if the
  // settings stop Escape on its way.
  const note = ({ key }: KeyboardEvent) => escapes.push(key);
  window.addEventListener("keydown", note);
  draw({ module: "clock" }, notesWith());
  await openSettings("Settings…");
  await page.getByRole("combobox", { name: "Second time zone" }).selectOptions("Asia/Tokyo");
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  expect(escapes).toEqual([]);
  expect(block.data?.options).toEqual({ zone: "Asia/Tokyo" });
  window.removeEventListener("keydown", note);
});

// What is typed beside what is stored: 20 is lowered to 12, 0 is raised to 1, and an empty field
// removes the limit of 5 that the tile starts with.
test.each([
  ["20", { limit: 12 }],
  ["0", { limit: 1 }],
  ["", {}],
])("%j links of a launcher are held within 1 and 12", async (typed, options) => {
  draw(
    { module: "launcher", source: { kind: "pages", which: "recent" }, options: { limit: 5 } },
    notesWith(),
  );
  await openSettings("Connect…");
  const field = page.getByRole("spinbutton", { name: "How many" });
  await field.fill(typed);
  // The field keeps what was typed even where another number is stored; an empty number field has
  // the value null.
  await expect.element(field).toHaveValue(typed === "" ? null : Number(typed));
  expect(block.data?.options).toEqual(options);
});

test.each([
  ["a tile without a source", { module: "countdown" }],
  [
    "a tile whose database is gone",
    { module: "countdown", source: { kind: "database", databaseId: "gone" } },
  ],
])("where nothing can be changed, %s offers nothing", async (_, data) => {
  draw(data, notesWith(garden), true);
  // Waits for either text, so that the buttons are counted only after the tile is drawn.
  await expect.element(page.getByText(/Days left until|Source not found/)).toBeVisible();
  expect(page.getByRole("button").elements()).toEqual([]);
});
