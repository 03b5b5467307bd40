/*
 * Presses buttons against one small table in memory and checks what their steps leave behind. The
 * helper that runs the steps supplies editing functions that write straight to a shared variable,
 * so a test presses first and then reads the table or the mocks. The table is built anew before
 * each test, whereas the count of undo steps runs on until the test that reads it sets it to 0.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { queueMentionNotification } from "../../../cloud/notifications/outbox.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { ButtonAction, ButtonBlock, DatabaseBlock } from "../../../model/records.ts";
import type { ButtonPress } from "../../../seams/slots.ts";
import { cellsOf, database, property, row } from "../../engine/databaseFixture.ts";
import { runButtonActions } from "./runButtonActions.ts";

// Vitest lifts this call above the imports, so the runner already gets the mock when it is loaded.
vi.mock("../../../cloud/notifications/outbox.ts", () => ({ queueMentionNotification: vi.fn() }));

let tasks: DatabaseBlock;
let undoSteps = 0;
const confirm = vi.fn();
const insertTemplate = vi.fn();
const onCreatePage = vi.fn();

beforeEach(() => {
  // Without the reset, recorded calls and unused answers of `confirm` would reach the next test. A
  // reset `confirm` returns undefined, which does not end a run, because the runner stops at false
  // alone.
  vi.resetAllMocks();
  vi.stubGlobal("window", { confirm });
  const columns = [
    property("Name", "text"),
    property("Done", "checkbox"),
    property("Tags", "multiselect"),
    property("Price", "number"),
    property("Status", "status", { options: ["Open"] }),
    property("Links", "relation"),
  ];
  // Row b holds the number 7, from which the test of variables expects 8 for an added row and 9 as
  // the next one.
  const rows = [row("a", { price: 1 }), row("b", { price: 2, links: ["a"] }, { number: 7 })];
  tasks = database("Tasks", columns, rows);
});
afterEach(() => vi.unstubAllGlobals());

/** Steps without their ids, which nothing depends on. */
type Step<Action = ButtonAction> = Action extends ButtonAction ? Omit<Action, "id"> : never;

/**
 * Presses the button of row b, so that an editRow step has to leave row a alone. `rest` is spread
 * last and can therefore also replace a default with null or undefined.
 */
function run(steps: Step[] | undefined, rest: Partial<ButtonPress> = {}): void {
  // A missing list has to stay undefined here: the runner treats it differently from an empty one.
  const actions = steps?.map((step, index) => ({ id: `act${index}`, ...step }) as ButtonAction);
  const button: ButtonBlock = { id: "button", type: "button", label: "Go", template: [], actions };
  const databases = {
    updateDatabase: () => {},
    updateDatabases: (edit: (all: DatabaseEdits) => void) => {
      undoSteps++;
      edit({
        get: () => tasks,
        update: (_id, change) => {
          tasks = change(tasks);
        },
      });
    },
    openRow: () => {},
    moveDatabase: () => {},
  };
  const press = { button, insertTemplate, onCreatePage, databases, place: { pageId: "page" }, ...rest };
  runButtonActions(press, { databaseId: "Tasks", rowId: "b" });
}

test("variables are filled in later steps, and in those defined after them", () => {
  run([
    {
      kind: "variables",
      variables: [
        { name: " client ", value: "Acme" },
        { name: "team", value: "{client} team" },
        { name: "", value: "lost" },
      ],
    },
    { kind: "addPage", databaseId: "Tasks", title: "Call {team}, {nobody}" },
    { kind: "addPage", databaseId: "", title: "{client}" },
    { kind: "insert" },
  ]);
  // “ client ” is trimmed before it is stored, so team becomes “Acme team” and the title “Call
  // Acme team”. The variable with a blank name is dropped, and {nobody} stays as written because
  // no variable has that name.
  expect(tasks.rows.at(-1)).toMatchObject({
    number: 8,
    cells: { name: "Call Acme team, {nobody}", status: "Open" },
  });
  expect(tasks.nextRowNumber).toBe(9);
  expect(onCreatePage).toHaveBeenCalledExactlyOnceWith("Acme", false);
  expect(insertTemplate.mock.calls[0]?.[0].get("client")).toBe("Acme");
});

test.each<[string, string, unknown[]]>([
  ["done", "yes", [undefined, true]],
  ["tags", "a, ,b", [undefined, ["a", "b"]]],
  ["price", "many", [1, 2]],
  ["price", " ", [1, ""]],
  ["gone", "x", [undefined, undefined]],
  ["links", "x", [undefined, ["a"]]],
])("the row of the button gets %s = %j", (columnId, value, cells) => {
  // The expected pair holds the cells of row a and row b. “many” is no number, so the price 2
  // stays, while a blank text empties it; the blank part of “a, ,b” is left out.
  run([{ kind: "editRow", columnId, value }]);
  expect(cellsOf(tasks, columnId)).toEqual(cells);
});

test("what steps in a row change is undone together, and in their order", () => {
  undoSteps = 0;
  run([
    { kind: "addPage", databaseId: "Tasks", title: "New" },
    { kind: "variables", variables: [{ name: "price", value: "3" }] },
    { kind: "editPages", databaseId: "Tasks", columnId: "price", value: "{price}" },
  ]);
  // The added row and the edit wait together, since a variables step does not write them out. Both
  // go through one update in order, so the new row exists when the prices are set and gets 3 as
  // well.
  expect(cellsOf(tasks, "price")).toEqual([3, 3, 3]);
  expect(undoSteps).toBe(1);
});

test("who declines keeps what was done, and gets nothing more", () => {
  // The second confirmation first writes the waiting 5 and then answers false, so the step with 6
  // is not reached. The empty message of the first one is replaced by “Continue?”.
  confirm.mockReturnValueOnce(true).mockReturnValueOnce(false);
  run([
    { kind: "confirm", message: "" },
    { kind: "editPages", databaseId: "Tasks", columnId: "price", value: "5" },
    { kind: "confirm", message: "Sure?" },
    { kind: "editPages", databaseId: "Tasks", columnId: "price", value: "6" },
  ]);
  expect(confirm.mock.calls.flat()).toEqual(["Continue?", "Sure?"]);
  expect(cellsOf(tasks, "price")).toEqual([5, 5]);
});

test("steps that lack what they need are passed over", () => {
  run(
    [
      { kind: "notify", userIds: ["u1"] },
      { kind: "open", pageId: "gone", url: " " },
      { kind: "addPage", databaseId: "", title: "" },
      { kind: "insert" },
    ],
    { place: null, databases: null, onCreatePage: undefined },
  );
  expect(queueMentionNotification).not.toHaveBeenCalled();
  // The template still arrives although the three steps before it had nothing to work on: passing
  // over a step must not end the run.
  expect(insertTemplate).toHaveBeenCalledOnce();
});

test("a button without steps of its own inserts its template; one that lost them all does nothing", () => {
  // Both runs share one mock, so a single call proves that the missing list inserts the template
  // and the empty list does not.
  run(undefined);
  run([]);
  expect(insertTemplate).toHaveBeenCalledOnce();
});
