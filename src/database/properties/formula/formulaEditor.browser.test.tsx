/*
 * Tries the formula editor in a real browser, since focus, caret, undo and typed text are what is
 * checked. Each test starts with the editor open on the `Total` property of a fresh `Shop`
 * database. Keys go to whatever has the focus, so tests that type without filling the field first
 * wait until it is focused.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { TestDatabases } from "../../cells/hostFixture.tsx";
import { database, property, row } from "../../engine/databaseFixture.ts";
import { FormulaEditor } from "./FormulaEditor.tsx";

let host: TestDatabases;
const onSave = vi.fn();
const onClose = vi.fn();
const field = () => page.getByRole("textbox", { name: "Formula" });
const done = () => page.getByRole("button", { name: "Done" });

beforeEach(() => {
  // Calls from an earlier test would spoil the checks for exactly one call.
  vi.resetAllMocks();
  // `Total` has no formula yet, so the field starts out empty.
  const columns = [property("Name", "text"), property("Price", "number"), property("Total", "formula")];
  // Tea comes first and is therefore the row of the preview. The second row has no price, which
  // lets a formula take another branch there.
  const rows = [row("a", { name: "Tea", price: 3 }), row("b", { name: "Soon", price: "" })];
  host = new TestDatabases(database("Shop", columns, rows));
  host.show(() => (
    <FormulaEditor
      view={host.view("Shop")}
      column={host.column("Shop", "total")}
      onSave={onSave}
      onClose={onClose}
    />
  ));
});
afterEach(() => {
  host.close();
  // A draft left behind by one test would otherwise fill the field of the next.
  sessionStorage.clear();
});

test("a formula is tried on a row with every letter, and saved by keys once it is right", async () => {
  await expect.element(field()).toHaveFocus();
  await expect.element(page.getByText("Ctrl+Enter to save")).toBeVisible();
  await field().fill("prop(");
  await expect.element(page.getByText("The formula ends too early")).toBeVisible();
  await expect.element(done()).toBeDisabled();
  // The keys do not pass through the disabled button, so this checks that saving itself refuses an
  // invalid formula.
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  expect(onSave).not.toHaveBeenCalled();

  // The price of Tea is 3, so the preview shows 6. The blank in front and the line break at the
  // end must be gone from what is saved.
  await field().fill(' prop("Price") * 2\n');
  await expect.element(page.getByText("6", { exact: true })).toBeVisible();
  await expect.element(page.getByText("Type: number")).toBeVisible();
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  expect(onSave).toHaveBeenCalledExactlyOnceWith('prop("Price") * 2');
});

test("a formula that is being written outlives a reload, until it is saved or given up", async () => {
  const editor = () => (
    <FormulaEditor
      view={host.view("Shop")}
      column={host.column("Shop", "total")}
      onSave={onSave}
      onClose={onClose}
    />
  );
  await field().fill('round(prop("Price")');
  // Takes the editor away without Cancel or Done, as a reload does, so nothing forgets the draft.
  host.close();
  host.show(editor);
  await expect.element(field()).toHaveValue('round(prop("Price")');
  // Cancel forgets the draft, so the editor opened next falls back to the stored formula, which is
  // empty.
  await page.getByRole("button", { name: "Cancel" }).click();
  host.close();
  host.show(editor);
  await expect.element(field()).toHaveValue("");
});

test("another row can make it wrong, and the formula itself", async () => {
  await field().fill('year(prop("Name"))');
  await expect.element(done()).toBeDisabled();
  // Tea has a price above 0 and gives 1, so the faulty `year("Soon")` is not reached. The row
  // chosen next has no price, takes the other branch and makes the formula invalid.
  await field().fill('if(prop("Price") > 0, 1, year("Soon"))');
  await expect.element(done()).toBeEnabled();
  await page.getByRole("combobox", { name: "Preview with" }).selectOptions("Soon");
  await expect.element(done()).toBeDisabled();
  await field().fill('prop("Total")');
  await expect.element(page.getByText("“Total” refers back to itself")).toBeVisible();
});

test("what is found in the reference goes to the caret, and undo takes it back", async () => {
  await expect.element(field()).toHaveFocus();
  await userEvent.keyboard("1 + price");
  // Selects `price`, so that the function picked from the reference replaces it.
  await userEvent.keyboard("{Shift>}{Control>}{ArrowLeft}{/Control}{/Shift}");
  await page.getByRole("searchbox").fill("round");
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(page.getByRole("heading", { name: /^round\(/ })).toBeVisible();
  await userEvent.keyboard("{Enter}");
  await expect.element(field()).toHaveFocus();
  // The caret was put between the brackets, so the number becomes the argument.
  await userEvent.keyboard("2.4");
  await expect.element(field()).toHaveValue("1 + round(2.4)");
  // Four undos take back the three typed characters and then the inserted call, which brings
  // `price` back.
  await userEvent.keyboard("{Control>}zzzz{/Control}");
  await expect.element(field()).toHaveValue("1 + price");
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("an Arabic text does not turn what follows it around, and the formula stays as it was typed", async () => {
  await expect.element(field()).toHaveFocus();
  await userEvent.keyboard('"سعر" + 12');
  await expect.element(field()).toHaveValue('"سعر"\u200e + 12');
  // Five presses delete ` + 12`. The sixth steps over the invisible mark and deletes the closing
  // quote, so the mark stays behind the caret.
  await userEvent.keyboard("{Backspace>6/}");
  // Two more letters go, and the mark still stands at the end of what is left.
  await userEvent.keyboard("{Backspace}{Backspace}");
  await expect.element(field()).toHaveValue('"س\u200e');
  // The quote is typed in front of the mark that is already there. What is saved holds no mark at
  // all.
  await userEvent.keyboard('" + 1{Control>}{Enter}{/Control}');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('"س" + 1');
});

test("keys stay in the dialog also after a press on an empty part of it", async () => {
  const onPage = vi.fn();
  // Stands for the page behind the dialog: a key that the dialog lets through would be counted
  // here.
  window.addEventListener("keydown", onPage);
  await field().fill("1 + 1");
  // A heading takes no focus, so the press draws it away from the field. Ctrl+Enter must still
  // reach the dialog and save.
  await page.getByRole("heading", { name: "Edit formula" }).click();
  await userEvent.keyboard("{Control>}k{Enter}{/Control}");
  window.removeEventListener("keydown", onPage);
  expect(onPage).not.toHaveBeenCalled();
  expect(onSave).toHaveBeenCalledExactlyOnceWith("1 + 1");
});
