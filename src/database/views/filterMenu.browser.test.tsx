/*
 * Works the filter dialog of a small table in a browser, and compares the rules that end up in the
 * block with the rows that are drawn. Each test starts with `openFilters`, which fills the shared
 * `host` that is closed after the test.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { FilterRule } from "../../model/records.ts";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "./DatabaseBlockView.tsx";

let host: TestDatabases;
afterEach(() => host.close());

/** Opens the filters of a table of numbers and what a formula makes of them. */
async function openFilters(filters: FilterRule[] = []) {
  const columns = [
    ...[property("Name", "text"), property("Count", "number")],
    property("Twice", "formula", { formula: 'prop("Count") * 2' }),
    property("Big", "formula", { formula: 'prop("Count") > 20' }),
    property("Size", "select", { options: ["small"] }),
  ];
  // `Twice` becomes 24, 30 and 100, and `Big` is true for 50 alone; the expected rows below follow
  // from this.
  const rows = [12, 15, 50].map((count) => row(`r${count}`, { name: `${count}`, count }));
  host = new TestDatabases(database("Tasks", columns, rows, { filters }));
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  await page.getByRole("button", { name: /filter/i }).click();
  await expect.element(page.getByRole("dialog", { name: "Filter" })).toBeVisible();
}

/**
 * Leaves out the id of a rule, as one added in the dialog gets an id that the test cannot know.
 */
const rules = () =>
  host.get("Tasks").filters?.map(({ columnId, operator, value }) => [columnId, operator, value]);
const shown = () =>
  [...document.querySelectorAll("tr[data-row-id]")].map(
    (line) => line.id || line.getAttribute("data-row-id"),
  );
const choice = (name: string) => page.getByRole("combobox", { name });

test("a rule for a formula can be written although it hides all rows meanwhile", async () => {
  await openFilters();
  await page.getByText("Add a filter").click();
  await choice("Property").selectOptions("Twice");
  await userEvent.click(page.getByLabelText("Value"));
  await userEvent.keyboard("30");
  // After the first key the rule is "is 3", which fits no row; the field must survive that to take
  // the 0.
  expect([rules(), shown()]).toEqual([[["twice", "is", "30"]], ["r15"]]);

  await choice("Condition").selectOptions(">");
  await userEvent.click(page.getByLabelText("Value"));
  // The value outlives the change of condition, so a 0 at its end makes 300 out of 30.
  await userEvent.keyboard("{End}0");
  expect([rules(), shown()]).toEqual([[["twice", "gt", "300"]], []]);
  await expect.element(choice("Condition")).toHaveDisplayValue(">");
  // Typed without another click: this works only if the field kept its focus while the table was
  // empty.
  await userEvent.keyboard("{Backspace}");
  expect([rules(), shown()]).toEqual([[["twice", "gt", "30"]], ["r50"]]);
});

test("a condition without a value can be picked where the old one no longer fits", async () => {
  // "contains" is no condition for a formula that answers true or false.
  await openFilters([{ id: "f", columnId: "big", operator: "contains", value: "" }]);
  await choice("Condition").selectOptions("is checked");
  expect([rules(), shown()]).toEqual([[["big", "checked", ""]], ["r50"]]);
});

test("a rule for an option that is gone names it", async () => {
  // The property offers only "small", so the list has to show a value that is not among its
  // options.
  await openFilters([{ id: "f", columnId: "size", operator: "is", value: "large" }]);
  await expect.element(choice("Value")).toHaveDisplayValue("large");
});

test("arrows choose in the lists of a rule, and the focus stays there", async () => {
  await openFilters([{ id: "f", columnId: "name", operator: "is", value: "" }]);
  choice("Property").element().focus();
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(choice("Property")).toHaveFocus();
});
