/*
 * Drives the property menu in a real browser, over a small database whose "cell" property gets its
 * type and settings from each test. The open helper builds the database, shows a heading and
 * clicks it; the test then works the menu and polls what the database holds. The host and the undo
 * steps are shared variables that open sets anew, so a test has to call it before it reads either.
 */
import { useRef, useState } from "react";
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Column, ColumnType } from "../../model/records.ts";
import { StartUndoStepContext } from "../../seams/workspaceContexts.ts";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { PropertyMenu } from "./PropertyMenu.tsx";

let host: TestDatabases;
afterEach(() => host.close());
/**
 * A function and not a value, so that each poll reads the column as it is by then.
 */
const column = () => host.column("Tasks", "cell");
/** The options of the property wherever a step of undo begins. */
let undoSteps: unknown[] = [];

/** The heading of a property, as a table has it. */
function Heading({ view }: { view: DatabaseView }) {
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Looked up on every render: the menu gets the column as it is now, and goes away when the
  // column does.
  const shown = view.block.columns.find(({ id }) => id === "cell");
  return (
    <>
      <button ref={button} type="button" onClick={() => setOpen(true)}>
        Heading
      </button>
      {isOpen && shown && (
        <PropertyMenu
          view={view}
          column={shown}
          anchorRef={button}
          onOpenPanel={() => setOpen(false)}
          onShowFilters={() => {}}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

/** Opens the menu of a property. */
async function open(type: ColumnType, settings: Partial<Column> = {}) {
  const columns = [property("Name", "text"), property("Cell", type, settings), property("Links", "relation")];
  // One cell holds a single name and the other a list, so both shapes are tested. No cell holds B,
  // which is why turning the text into a multiselect gives the options A and C only.
  const rows = [row("t1", { cell: "A" }), row("t2", { cell: ["A", "C"] })];
  host = new TestDatabases(database("Tasks", columns, rows));
  undoSteps = [];
  // Whenever a step of undo begins, the options of that moment are noted, before the change that
  // follows it.
  host.show(() => (
    <StartUndoStepContext value={() => undoSteps.push(column().options)}>
      <Heading view={host.view("Tasks")} />
    </StartUndoStepContext>
  ));
  await page.getByRole("button", { name: "Heading" }).click();
}

const abc: Partial<Column> = { options: ["A", "B", "C"], optionColors: { A: "gray" } };

test("the name can be typed over at once, and Enter closes the menu", async () => {
  await open("text");
  await expect.element(page.getByRole("textbox", { name: "Property name" })).toHaveFocus();
  await userEvent.keyboard("Notes{Enter}");
  await expect.poll(() => column().name).toBe("Notes");
  await expect.element(page.getByRole("button", { name: "Heading" })).toHaveFocus();
});

test("a name counts once it is whole, so that formulas never follow half of it", async () => {
  await open("text", { formula: "" });
  // The name typed below passes through "Hours" on its way to "Hours planned". That is the name of
  // another column here, and the one the formula refers to.
  host.update("Tasks", (tasks) => ({
    ...tasks,
    columns: [
      ...tasks.columns,
      property("Hours", "number"),
      property("Sum", "formula", { formula: 'prop("Hours")' }),
    ],
  }));
  const field = page.getByRole("textbox", { name: "Property name" });
  await field.fill("Hours");
  // A shortcut has what was typed stored elsewhere.
  await userEvent.keyboard("{Control}{End} planned{Enter}");
  await expect.poll(() => column().name).toBe("Hours planned");
  // Had the half name been stored, renaming it further could have taken the formula along to
  // "Hours planned".
  expect(host.get("Tasks").columns.at(-1)?.formula).toBe('prop("Hours")');

  await page.getByRole("button", { name: "Heading" }).click();
  await field.fill("hours");
  await userEvent.keyboard("{Enter}");
  // Names clash whatever their case: "hours" meets the column "Hours" and gets a number.
  await expect.poll(() => column().name).toBe("hours 2");
});

test("another type is chosen by keys, and brings its settings", async () => {
  await open("text");
  await page.getByRole("button", { name: "Text", exact: true }).click();
  // Three steps lead from where the list takes the focus to multiselect, so this depends on the
  // order of the types.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowDown}{Enter}");
  await expect.poll(() => column()).toMatchObject({ type: "multiselect", options: ["A", "C"] });
  await expect.element(page.getByRole("textbox", { name: "Option name" }).first()).toHaveValue("A");
});

test("options are renamed with the cells, but never to the name of another", async () => {
  await open("multiselect", abc);
  const first = page.getByRole("textbox", { name: "Option name" }).first();
  // "c" is taken by "C", as case does not count, so the field goes back to "A" and no rename takes
  // place.
  await first.fill("c");
  await userEvent.keyboard("{Enter}");
  await expect.element(first).toHaveValue("A");
  await first.fill("Z");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => column().options).toEqual(["Z", "B", "C"]);
  // The cell with a lone name and the one with a list both follow the rename.
  expect(host.get("Tasks").rows.map(({ cells }) => cells.cell)).toEqual(["Z", ["Z", "C"]]);
  await first.fill("Y");
  // Escape marks the draft as given up before the focus leaves, so the blur that follows stores
  // nothing.
  await userEvent.keyboard("{Escape}");
  await expect.element(first).toHaveValue("Z");
  await first.fill("X");
  // The field still has the focus and no blur comes, so the draft "X" is stored only because the
  // field listens for the page being left.
  window.dispatchEvent(new PageTransitionEvent("pagehide"));
  await expect.poll(() => column().options).toEqual(["X", "B", "C"]);
});

test("of thousands of options the first show, and more when they are asked for", async () => {
  await open("multiselect", { options: Array.from({ length: 5000 }, (_unused, index) => `Tag ${index}`) });
  const drawn = () => document.querySelectorAll("[data-option]").length;
  expect(drawn()).toBe(100);
  await page.getByRole("button", { name: /Load more/ }).click();
  await expect.poll(drawn).toBe(200);
});

test("options move by keys and by pointer, and new ones join them", async () => {
  await open("select", abc);
  await expect.element(page.getByRole("button", { name: "Reorder C" })).toBeVisible();
  (page.getByRole("button", { name: "Reorder C" }).element() as HTMLElement).focus();
  // C moves up past B, which turns A, B, C into A, C, B.
  await userEvent.keyboard("{ArrowUp}");
  await expect.poll(() => column().options).toEqual(["A", "C", "B"]);
  await userEvent.dragAndDrop(
    page.getByRole("button", { name: "Reorder B" }),
    page.getByRole("button", { name: "Reorder A" }),
    { targetPosition: { x: 5, y: 2 } },
  );
  // The drop is 2 pixels below the top edge of the handle of A, in the upper half of that row, so
  // B lands before A and not after it.
  await expect.poll(() => column().options).toEqual(["B", "A", "C"]);
  const added = page.getByRole("textbox", { name: "Add an option" });
  await added.fill("a");
  await userEvent.keyboard("{Enter}");
  // "a" is taken by "A": nothing is added, and the text stays in the field to be corrected.
  await expect.element(added).toHaveValue("a");
  await added.fill("New");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => column().options).toEqual(["B", "A", "C", "New"]);
});

test("options removed in haste come back one by one, with the focus where the next key undoes more", async () => {
  await open("select", abc);
  const menu = page.getByRole("dialog", { name: "Edit property" });
  // The first option goes each time: without A there are B and C, and without B only C.
  for (const rest of [["B", "C"], ["C"]]) {
    await page.getByRole("button", { name: "Remove option" }).first().click();
    await expect.poll(() => column().options).toEqual(rest);
  }
  // A step began while B and C were left, which is between the two removals, so they do not merge
  // into one step.
  expect(undoSteps).toContainEqual(["B", "C"]);
  await expect.element(menu).toHaveFocus();
  // Puts all three options back from outside the menu, as an undo does, while the menu stays open.
  host.update("Tasks", (latest) => ({
    ...latest,
    columns: latest.columns.map((one) => (one.id === "cell" ? { ...one, ...abc } : one)),
  }));
  await expect.poll(() => page.getByRole("textbox", { name: "Option name" }).elements()).toHaveLength(3);
  // The menu has grown by then.
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  await expect.element(menu).toHaveFocus();
});

test("numbers get their format, and settings that are taken back leave nothing behind", async () => {
  await open("number", { number: { decimals: 2 } });
  await page.getByRole("combobox", { name: "Number format" }).selectOptions("Egyptian pound");
  await page.getByRole("combobox", { name: "Decimal places" }).selectOptions("Default");
  await page.getByText("Bar", { exact: true }).click();
  await page.getByRole("textbox", { name: "Divide by" }).fill("8");
  await page.getByRole("textbox", { name: "Divide by" }).fill("");
  // Neither the decimals set at the start nor the divisor typed and emptied may keep a value; only
  // the two choices that still stand are left.
  await expect.poll(() => column().number).toEqual({ format: "EGP", showAs: "bar" });
});

test("a table sorts by the property, and clears it after a question", async () => {
  await open("text");
  await page.getByRole("button", { name: "Descending" }).click();
  await expect.poll(() => host.get("Tasks").sort).toEqual({ columnId: "cell", direction: "desc" });
  // The same button takes its sort back when it is pressed a second time.
  await page.getByRole("button", { name: "Descending" }).click();
  await expect.poll(() => host.get("Tasks").sort).toBeUndefined();
  await page.getByRole("button", { name: "Freeze" }).click();
  await expect.poll(() => host.get("Tasks").frozenColumnId).toBe("cell");
  await page.getByRole("button", { name: "Heading" }).click();
  await page.getByRole("button", { name: "Delete property" }).click();
  await expect.poll(() => host.get("Tasks").columns.length).toBe(2);
});
