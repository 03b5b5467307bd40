/*
 * Drives the cell editor in a real browser with keys and clicks and checks what the row then
 * holds. Each test first draws one cell of a table with a single row; edits travel from the field
 * through the editor into a host that keeps the table and redraws the cell. That host sits in one
 * variable shared by the tests and is closed after each. Cells store at different moments, such as
 * a pause in typing, on leaving or when the page goes, so several checks poll until the value
 * arrives.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { AccountContext, type AccountContextValue } from "../../cloud/account/accountContext.ts";
import { queueMentionNotification } from "../../cloud/notifications/outbox.ts";
import { setPeople } from "../../model/people.ts";
import type { CellValue, Column, ColumnType, Row } from "../../model/records.ts";
import { database, property, row } from "../engine/databaseFixture.ts";
import { CellEditor } from "./CellEditor.tsx";
import { TestDatabases } from "./hostFixture.tsx";

vi.mock("../../cloud/notifications/outbox.ts", () => ({ queueMentionNotification: vi.fn() }));

let host: TestDatabases;
afterEach(() => host.close());
beforeEach(() => {
  // Calls from earlier tests would otherwise show up among the keys that the test about added
  // people collects.
  vi.mocked(queueMentionNotification).mockClear();
  // The members live in a store of the module, not in the host, so they are set for each test.
  // Typing “gra” finds Grace, whose id u2 is then expected.
  setPeople(
    [
      { id: "u1", name: "Ada" },
      { id: "u2", name: "Grace" },
    ],
    null,
  );
});

/**
 * The order counts: a picker that has just opened marks its first entry, so Enter alone picks Low,
 * and ArrowDown leads to High.
 */
const tags: Partial<Column> = { options: ["Low", "High"], optionColors: { Low: "gray", High: "red" } };

/** Shows one cell of a database, with a button behind it that can take the focus. */
function show(
  type: ColumnType,
  value?: CellValue,
  settings: Partial<Column> = {},
  account: AccountContextValue | null = null,
) {
  // Without a value the row has no entry for the cell at all, which differs from a cell that holds
  // an empty text.
  const tasks = database(
    "Tasks",
    [property("Name", "text"), property("Cell", type, settings)],
    [row("t1", value === undefined ? {} : { cell: value })],
  );
  host = new TestDatabases(tasks);
  host.show(() => (
    <AccountContext value={account}>
      <CellEditor
        view={host.view("Tasks")}
        row={host.row("Tasks", "t1")}
        column={host.column("Tasks", "cell")}
      />
      <button type="button">Elsewhere</button>
    </AccountContext>
  ));
  // A function rather than a value, because the row is replaced by edits: each call looks it up
  // again, which also lets expect.poll ask repeatedly.
  return { stored: () => host.row("Tasks", "t1").cells.cell };
}

/** Keys are pressed in the cell, which the Tab key leads to. */
test.each<[ColumnType, CellValue | undefined, string, CellValue, Partial<Column>?]>([
  ["text", undefined, "hello", "hello"],
  ["text", "old", "{Control>}a{/Control}new", "new", { wrap: true }],
  ["number", 5, "{Control>}a{/Control}1,250.5", 1250.5],
  ["number", 5, "{Control>}a{/Control}{Backspace}", ""],
  ["number", 5, "{Control>}a{/Control}none", 5],
  ["number", 5, "{Control>}a{/Control}٤٢٫٥", 42.5, { number: { showAs: "bar" } }],
  ["url", "", "example.com", "example.com"],
  ["checkbox", "any text", " ", false],
  ["select", undefined, "{Enter}hi{Enter}", "High", tags],
  ["select", "High", "{Enter}{ArrowDown}{Enter}", "", tags],
  ["select", "High", "hi{Enter}", "High", tags],
  ["select", undefined, "hi{Tab}", "High", tags],
  ["multiselect", ["High"], "hi{Tab}", ["High"], tags],
  ["date", "", "7.8.2027{Enter}", "2027-08-07"],
  ["date", "2027-08-07", "3/5/26{Escape}", "2027-08-07"],
  ["select", ["Low", "High"], "{Enter}{Enter}", "", tags],
  ["select", undefined, "{Enter}Paris, France{Enter}", "Paris, France", tags],
  ["select", "High", "{Delete}", "", tags],
  ["multiselect", ["High"], "{Enter}{Enter}new one{Enter}{Escape}", ["High", "Low", "new one"], tags],
  ["multiselect", "High, Low", "lo{Enter}{Escape}", ["High"], tags],
  ["multiselect", [], "lo{Enter}hi{Enter}{Escape}", ["Low", "High"], tags],
  ["person", [], "{Enter}gra{Enter}{Escape}", ["u2"]],
  ["person", "u1, u2", "{Enter}{Enter}{Escape}", ["u2"]],
  ["date", "2024-05-30", "{Enter}{ArrowRight}{Enter}", "2024-05-31"],
  ["date", "2024-05-30", "{Enter}3/5/26{Enter}", "2026-03-05"],
  ["date", "2024-05-30", "{Delete}", ""],
])("a %s that holds %j, after %s", async (type, before, keys, after, settings) => {
  // A single select shows both sides of picking the tag it already has: with an empty search Enter
  // clears High, but after “hi” it keeps it. Text that cannot be read, such as “none” for a
  // number, leaves the old 5, while an emptied field stores an empty text. Cells of several tags
  // or people also accept one text with commas, so “High, Low” counts as two tags.
  const { stored } = show(type, before, settings);
  await expect.element(page.getByRole("button", { name: "Elsewhere" })).toBeVisible();
  await userEvent.keyboard(`{Tab}${keys}`);
  // Leaving the cell stores what still waits in the field. `force` skips the checks on whether the
  // button can be clicked, which could hold up the click while something lies over it.
  await page.getByRole("button", { name: "Elsewhere" }).click({ force: true });
  await expect.poll(stored).toEqual(after);
});

test.each([
  ["replaces the number that a click enters", 1, 51],
  ["goes where a second click places the caret", 2, 5112],
])("what is typed %s", async (_what, clicks, after) => {
  // The cell holds 12. After one click the number is replaced, which gives 51; after the second
  // click the caret stands before the 1, which gives 5112.
  const { stored } = show("number", 12);
  const field = page.getByRole("textbox");
  for (let click = 0; click < clicks; click++) {
    // One pixel from the left edge, so that the caret lands in front of the first digit.
    await field.click({ position: { x: 1, y: 5 } });
  }
  await userEvent.keyboard("51{Tab}");
  expect(stored()).toBe(after);
});

test("a new tag becomes an option in the next colour", async () => {
  show("select", "", tags);
  // The letters typed on the focused cell become the search. “Later” matches neither option, so
  // Enter creates it, and the property itself has to gain both the option and its colour.
  await userEvent.keyboard("{Tab}Later{Enter}");
  await expect
    .poll(() => host.column("Tasks", "cell"))
    .toMatchObject({ options: ["Low", "High", "Later"], optionColors: { Later: "orange" } });
});

test("a text is stored when the typing rests, and also while somebody types on", async () => {
  const { stored } = show("text", "old");
  await userEvent.keyboard("{Tab}{Control>}a{/Control}");
  // At once: on a busy machine the typing would rest between two letters.
  document.execCommand("insertText", false, "new");
  // Inserting the text stores nothing by itself; the value arrives once the typing has rested.
  expect(stored()).toBe("old");
  await expect.poll(stored).toBe("new");
  await expect
    .poll(async () => {
      // Each round of the poll types two more letters, which keeps the typing going. A stored
      // “newer” or “newerer” proves that a part is saved although the field was not left.
      await userEvent.keyboard("er");
      return stored();
    })
    .toMatch(/^new(er)+$/);
});

test.each<[ColumnType, CellValue, string, CellValue, string, CellValue]>([
  ["text", "pears", " and plums", "green pears", "green pears and plums", "green pears and plums"],
  ["number", 5, "0", 7, "50", 50],
  ["url", "a.test", "/b", "c.test", "a.test/b", "a.test/b"],
  ["text", "pears", "", "plums", "plums", "plums"],
])(
  "a %s that holds %j, after %j was typed and others wrote %j",
  async (type, before, typed, theirs, shown, after) => {
    const { stored } = show(type, before);
    // The caret goes behind the old text, so that what is typed is added to it: 5 followed by 0
    // makes 50.
    await userEvent.keyboard("{Tab}{End}");
    // At once: a slow typist would have stored a part of it before the others write.
    document.execCommand("insertText", false, typed);
    // Writes past the field, as an edit by someone else would arrive. Plain text is merged by
    // words, so “green pears” and the typed “ and plums” are both kept. A number or an address is
    // not mixed: 50 and a.test/b win as typed. Where nothing was typed, the new value simply
    // shows.
    host.view("Tasks").setCell("t1", "cell", theirs);
    await expect.element(page.getByRole("textbox", { name: "Cell" })).toHaveValue(shown);
    await page.getByRole("button", { name: "Elsewhere" }).click({ force: true });
    await expect.poll(stored).toBe(after);
  },
);

test("a word that an input method composes is stored once it is accepted, or when the page goes", async () => {
  const { stored } = show("text", "");
  await userEvent.keyboard("{Tab}");
  // The fake timers let a minute pass at once. They start after the cell has the focus, and are
  // put back when the test ends, even if it fails.
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const compose = (text: string) =>
    cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  await compose("にほん");
  vi.advanceTimersByTime(60_000);
  // A rest of a whole minute stores nothing while the word is still being composed.
  expect(stored()).toBe("");
  // When the page goes there is no later moment to store, so even the word that is not yet
  // accepted is kept.
  window.dispatchEvent(new Event("pagehide"));
  expect(stored()).toBe("にほん");
  // Accepting puts the final word in place of the composed one, so the cell must hold 日本 alone and
  // not both.
  await cdp().send("Input.insertText", { text: "日本" });
  vi.advanceTimersByTime(60_000);
  expect(stored()).toBe("日本");
});

test.each<[ColumnType, string, string[]]>([
  ["number", "about five", ["Only a number fits this property."]],
  ["number", "5", []],
  ["date", "some day", ["Only a date fits this property."]],
])("a %s cell that is left with “%s” says what it does not take", async (type, typed, notices) => {
  const notify = vi.fn();
  // The account has nothing but `notify`, hence the double cast; a cell that asked the account for
  // more would find it undefined.
  show(type, "", {}, { notify } as Partial<AccountContextValue> as AccountContextValue);
  // The second Tab leaves the cell, which is when the text is read and, if it does not fit,
  // refused. The 5 must cause no notice.
  await userEvent.keyboard(`{Tab}${typed}{Tab}`);
  expect(notify.mock.calls.map(([notice]) => notice)).toEqual(notices);
});

test("a date that is being typed is stored when the page goes", async () => {
  const { stored } = show("date", "");
  await userEvent.keyboard("{Tab}7.8.2027");
  // No key or click has left the field, so the date can only be stored by the page going away.
  window.dispatchEvent(new Event("pagehide"));
  expect(stored()).toBe("2027-08-07");
});

test("a text is stored before the key that undoes it arrives", async () => {
  const { stored } = show("text", "old");
  await userEvent.keyboard("{Tab}{Control>}a{/Control}new");
  // Reads the stored value at the very moment the key is heard. The first keydown is that of
  // Control itself, and the listener runs once, so the text has to be stored before z is even
  // pressed.
  const heard = vi.fn(() => stored());
  window.addEventListener("keydown", heard, { once: true });
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(heard).toHaveReturnedWith("new");
});

test("the picker gives the focus back to its cell", async () => {
  show("multiselect", [], tags);
  await userEvent.keyboard("{Tab}{Enter}");
  // Checked first, because the return of the focus proves something only if the picker had taken
  // it.
  await expect.element(page.getByRole("combobox")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("button", { name: "Cell" })).toHaveFocus();
});

test.each([
  ["a row", false, ["assign:Tasks:t1:cell:u2"]],
  ["a row template, which is nobody's task", true, []],
])("who is added to %s hears of it", async (_name, isTemplate, keys) => {
  show("person", ["u1"]);
  // Moves the same row t1 from the rows to the templates, so that the two cases differ in nothing
  // but where the row lives.
  if (isTemplate) host.update("Tasks", (latest) => ({ ...latest, rows: [], templates: latest.rows }));
  // The first drawing looks its row up among the rows, where a template is no longer found; the
  // cell is therefore drawn again with the row passed in directly.
  host.close();
  const shown = host.get("Tasks").rows[0] ?? (host.get("Tasks").templates?.[0] as Row);
  host.show(() => <CellEditor view={host.view("Tasks")} row={shown} column={host.column("Tasks", "cell")} />);
  await page.getByRole("button", { name: "Cell" }).click();
  await userEvent.keyboard("gra{Enter}");
  const heard = vi.mocked(queueMentionNotification).mock.calls.map(([request]) => request.key);
  // The key names the database, the row, the property and the person added. Ada, who was there
  // before, gets no second message.
  expect(heard).toEqual(keys);
});

/**
 * A files cell holds each attachment as JSON text, not as an object.
 */
const plan = JSON.stringify({ fileId: "f1", name: "Plan.pdf", size: 2048 });

test.each<[ColumnType, CellValue, string, Partial<Column>?]>([
  ["files", [plan], "Plan.pdf"],
  ["relation", ["t1"], "Untitled", { relationDatabaseId: "Tasks" }],
])(
  "on a locked page a cell of %s still opens what it holds, and nothing else",
  async (type, value, held, settings) => {
    // The class sits on the body, which outlives the drawn cell, so it has to be removed again
    // even when the test fails; otherwise later tests would run on a locked page.
    document.body.classList.add("page-locked");
    onTestFinished(() => document.body.classList.remove("page-locked"));
    show(type, value, settings);
    const cell = page.getByRole("button", { name: "Cell" });
    // The guards of a locked page let such presses pass.
    await expect.element(cell).toHaveAttribute("data-navigates");
    await cell.click();
    const menu = page.getByRole("dialog");
    await expect.element(menu.getByRole("button")).toHaveTextContent(held);
    // The entry that the cell holds is the one control left: no search field, and no button to add
    // or remove anything. The relation points to its own table, where the row has no name and so
    // shows as “Untitled”.
    expect(menu.element().querySelectorAll("button, input")).toHaveLength(1);
  },
);
