/*
 * Mounts a ReviewSession in a browser page over a fake context, drives it with keys and clicks,
 * and checks both what is on the screen and what was written into the space. The root, the context
 * and the onDone mock are shared by the helpers and set up afresh before a test. A test calls
 * `review` first, since that fills the context and waits for the screen.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import type { Page } from "../../../model/records.ts";
import type { WorkspaceSnapshot } from "../../api/addonApi.ts";
import { type FakeContext, fakeContext } from "../../api/contextFixture.ts";
import type { StudySpaceData } from "../cards/spaceData.ts";
import { studyPages } from "../cards/studyFixture.ts";
import { studySpaces } from "../cards/studySpaces.ts";
import { dayKey } from "../schedule/studyDays.ts";
import { ReviewSession } from "./ReviewSession.tsx";

let root: Root;
let context: FakeContext;
const onDone = vi.fn();
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  context = fakeContext();
  onDone.mockClear();
});
// Unmounting also takes the review's keydown listener off the window, so the keys of a later test
// reach only its own review.
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/**
 * The notes go into the context before rendering, because a review takes its queue once, when it
 * starts. `rest` is spread last and can override the props before it.
 */
async function review(data: Partial<StudySpaceData>, texts: string[], rest = {}) {
  context.show({ workspace: studyPages(data, texts).notes });
  root.render(<ReviewSession context={context} onDone={onDone} {...rest} />);
  await expect.element(screen.getByRole("region", { name: "Review" })).toBeVisible();
}
const stored = () => {
  const { workspace } = context.workspace.get() as WorkspaceSnapshot;
  return studySpaces(workspace)[0]?.data as StudySpaceData;
};
const today = () => stored().days[dayKey(Date.now())];
const sees = (text: string | RegExp) => expect.element(screen.getByText(text).first()).toBeVisible();
const isMissing = (text: string) => expect.element(screen.getByText(text)).not.toBeInTheDocument();
/**
 * Sets key and code apart, which a foreign layout needs, and can mark a key as repeated. The event
 * must bubble, because the review listens on the window.
 */
const press = (key: string, code: string, more: KeyboardEventInit = {}) =>
  document.activeElement?.dispatchEvent(
    new KeyboardEvent("keydown", { key, code, bubbles: true, cancelable: true, ...more }),
  );

test("a new card is learned with a hook, then tested, and comes back when it was forgotten", async () => {
  await review({}, ["capital of Peru :: Lima", "2 + 2 :: 4"]);
  await sees("New · learn it first");
  await sees("Lima");
  // Keys of the review are letters here.
  await userEvent.keyboard("1 llama with a lime{Control>}{Enter}{/Control}");
  await sees("2 + 2");
  expect(stored().hooks).toEqual({ b0: { text: "1 llama with a lime" } });
  await screen.getByText("I know it, test me now").click();
  await isMissing("4");
  await userEvent.keyboard(" ");
  await sees("4");
  await userEvent.keyboard("{Enter} ");
  await sees("capital of Peru");
  await isMissing("Lima");
  // Learning Peru gave no grade and only moved it behind the sum, so one grade is counted so far.
  expect(today()).toEqual({ n: 1, fresh: 1 });
  await userEvent.keyboard("{Enter}1");
  // Once more, now with its hook.
  await sees("1 llama with a lime");
  await isMissing("Lima");
  await userEvent.keyboard(" 3");
  await sees("3 reviews · 1 min. See you tomorrow.");
  // Peru was graded twice, 1 and then 3, but was new only the first time: three grades, two fresh.
  expect(today()).toEqual({ n: 3, fresh: 2 });
  expect(stored().cards.map(({ id, reps }) => [id, reps])).toEqual([
    ["b1", 1],
    ["b0", 2],
  ]);
  await userEvent.keyboard("{Enter}");
  expect(onDone).toHaveBeenCalledOnce();
});

test("under a dialog no key grades a card", async () => {
  await review({ encode: false }, ["Peru :: Lima", "Chile :: Santiago"]);
  await userEvent.keyboard(" ");
  await sees("Lima");
  const dialog = document.body.appendChild(document.createElement("div"));
  dialog.ariaModal = "true";
  // The answer is open, so this 4 would grade the card if the dialog did not lie over the review.
  press("4", "Digit4");
  expect(stored().cards).toEqual([]);
  dialog.remove();
  press("4", "Digit4");
  await vi.waitFor(() => expect(stored().cards).toHaveLength(1));
});

test("an Arabic keyboard does the same, and a held key nothing", async () => {
  await review({ encode: false, hooks: { b0: { text: "a lime" } } }, ["Peru :: Lima", "Chile :: Santiago"]);
  await sees("Peru");
  press("ا", "KeyH");
  await sees("a lime");
  press(" ", "Space");
  await sees("Lima");
  // With the answer open, a repeat that got through could grade the card, and the count of grades
  // below would show it.
  for (let times = 0; times < 5; times++) press(" ", "Space", { repeat: true });
  press("٤", "Digit4");
  await sees("Chile");
  press(" ", "Space", { repeat: true });
  await isMissing("Santiago");
  press("خ", "KeyO");
  expect(context.requests).toEqual([["navigate", "Note", { blockId: "b1" }]]);
  expect(today()).toEqual({ n: 1, fresh: 1 });
  expect(stored().cards[0]?.s).toBeGreaterThan(10);
});

test("a card that may not be graded stays", async () => {
  // A refused write makes gradeCard answer undefined, so the review neither moves on nor counts
  // the grade.
  context.workspace.patchBlock = () => false;
  await review({ encode: false }, ["Peru :: Lima"]);
  await userEvent.keyboard(" 3");
  await sees("Lima");
  await sees("1 left");
});

test("a note that is deleted or locked meanwhile is asked no more", async () => {
  await review({ encode: false }, ["Peru :: Lima", "Chile :: Santiago"]);
  await userEvent.keyboard(" 3");
  await sees("Chile");
  const { workspace } = context.workspace.get() as WorkspaceSnapshot;
  const { Note, ...others } = workspace.pages;
  // Peru is already graded and stands before the present place, so only Chile is dropped and the
  // review ends with one grade.
  const locked = { ...others, Note: { ...(Note as Page), passwordLocked: true } };
  context.show({ workspace: { ...workspace, pages: locked }, notesUnlocked: false });
  await sees("1 review · 1 min. See you tomorrow.");
});

test("a recall tests new cards at once and ends with Escape, but not from the field of a hook", async () => {
  // A recall has no learning step, so even this new card without a hook starts with its answer
  // hidden.
  await review({}, ["the ==Andes== are long"], { recall: true });
  await sees("Quick recall before your break");
  await isMissing("Andes");
  await userEvent.keyboard(" h");
  await expect.element(screen.getByPlaceholder("An image, a story, a rhyme, a place…")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await sees("Add a hook");
  expect(onDone).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(onDone).toHaveBeenCalledOnce();
});
