/*
 * Runs the inline menus and the chips they insert in a real browser, from key presses to the
 * stored text. Each test opens a page through the fixture, types or clicks, and compares the
 * content handed up by the editor with the expected tokens. Drawing happens after the key press
 * returns, so most results are polled, and a check for something absent follows a wait that shows
 * the page has settled. People, mocks and the open page outlive a test and are reset after it.
 */
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import { setPeople } from "../../../model/people.ts";
import type { DatabaseBlock, Page } from "../../../model/records.ts";
import { DatabaseActionsContext, DatabaseIndexContext } from "../../../seams/workspaceContexts.ts";
import {
  changeElsewhere,
  closePage,
  contents,
  currentBlocks,
  firstSurface,
  markedText,
  openBlocks,
  openText,
  press,
} from "../../testing/pageFixture.tsx";
import { focusBlock } from "../focusBlock.ts";

const pageOf = (id: string, title: string, blocks: Page["blocks"] = []): Page => ({
  id,
  parentId: null,
  title,
  icon: "",
  blocks,
  createdAt: 0,
  updatedAt: 0,
});
/**
 * Only one of the two titles holds "road", so "+road" followed by Enter has a single page to
 * choose.
 */
const pages = { plan: pageOf("plan", "Road map"), other: pageOf("other", "Shopping") };
const today = () => formatLocalDay(new Date());

// The page is unmounted before the people are reset, so no mounted editor is left to react to the
// change.
afterEach(() => {
  closePage();
  vi.restoreAllMocks();
  setPeople([], null);
});

test("a mention takes the place of what was typed, and the text goes on after it", async () => {
  const me = { id: "u1", name: "Sara" };
  setPeople([me, { id: "u2", name: "Omar" }], me);
  // The caret touches "there" without a space, which shows that only the trigger and its query are
  // replaced.
  await openText("Hi |there", { pages });
  await press("@om");
  await expect.element(page.getByRole("option", { name: "Omar" })).toHaveAttribute("aria-selected", "true");
  // Four characters arrive in front while the menu is open, so the trigger moves from offset 3 to
  // 7. Enter must replace the text at the new place.
  changeElsewhere("Oh! Hi @omthere");
  await press("{Enter}");
  // The six characters after the user id differ with each mention, so a pattern stands in for the
  // exact text.
  await expect.poll(() => contents()[0]).toMatch(/^Oh! Hi @\[user:u2\.[a-z\d]{6}\|Omar\] there$/);
  // The x lands between the added space and "there": the caret was left behind that space.
  await press("x");
  await expect.poll(() => contents()[0]).toMatch(/\|Omar\] xthere$/);
});

// Choosing a page adds a space behind the chip. A typed space takes its place instead of doubling
// it, and a comma or the Arabic question mark removes it. Two typed spaces therefore leave two,
// not three. A letter keeps the space, and the full stop after "and" no longer affects it. Once
// Backspace has removed it, a comma takes nothing more away.
test.each([
  [" and", " and"],
  ["  ", "  "],
  [", hello", ", hello"],
  ["\u061f", "\u061f"],
  ["{ArrowLeft}{ArrowRight} x", " x"],
  ["and. so", " and. so"],
  ["{Backspace}, x", ", x"],
])("the space behind a mention gives way to a space or a sign: %j", async (typed, after) => {
  await openText("See |", { pages });
  await press(`+road{Enter}${typed}`);
  // markedText also compares the shown text with the stored one, so this fails when the two
  // differ.
  await expect.poll(markedText).toBe(`See @[page:plan|Road map]${after}|`);
});

test("the arrows choose, Escape closes for this trigger, a new one opens again", async () => {
  await openText("|", { pages });
  await press("@t");
  await expect.element(page.getByRole("option", { name: "Today" })).toBeVisible();
  await press("{Escape}om");
  await expect.poll(markedText).toBe("@tom|");
  expect(document.querySelector(".mention-menu")).toBeNull();
  // Down and up end on the first option again, so Enter picks Today.
  await press(" @to{ArrowDown}{ArrowUp}{Enter}");
  await expect.poll(() => contents()[0]).toBe(`@tom @[date:${today()}] `);
});

test("a date picked on the calendar is inserted with Enter and not with Escape", async () => {
  await openText("|", { pages });
  await press("@pick{Enter}");
  await expect.element(page.getByRole("dialog", { name: "Date" })).toBeVisible();
  await press("{Escape}");
  await expect.poll(markedText).toBe("@pick|");
  await press(" @pick{Enter}");
  await expect.element(page.getByRole("dialog", { name: "Date" })).toBeVisible();
  // The calendar starts on today, so Enter without an arrow key inserts today.
  await press("{Enter}");
  await expect.poll(() => contents()[0]).toBe(`@pick @[date:${today()}] `);
});

test("a plus sign links pages and makes new ones, but not of phone numbers", async () => {
  const onCreatePage = vi.fn(() => "new");
  await openText("See |", { pages, onCreatePage });
  await press("+road{Enter}");
  await expect.poll(() => contents()[0]).toBe("See @[page:plan|Road map] ");
  // The chip shows the title of the page, not the "road" that was typed.
  expect(firstSurface().querySelector(".inline-chip")?.getAttribute("data-label")).toBe("Road map");

  await openText("Call |", { pages, onCreatePage });
  await press("+49 170 123{Enter}");
  // With a number no option is chosen beforehand, so Enter reaches the text and splits the block.
  await expect.poll(contents).toEqual(["Call +49 170 123", ""]);
  expect(onCreatePage).not.toHaveBeenCalled();

  await openText("See |", { pages, onCreatePage });
  // The keyboard syntax reads a doubled bracket as one typed bracket, so four of them type "[[".
  await press("[[[[Big plans{Enter}");
  await expect.poll(() => onCreatePage.mock.calls.at(-1)?.at(0)).toBe("Big plans");
  // The new page becomes a block of its own below the paragraph, unlike the link to an existing
  // page, which stays in the text.
  await expect.poll(() => currentBlocks().map((block) => block.type)).toEqual(["paragraph", "page"]);
});

test("a press on a date changes it, on a page or a record opens it, and a locked page stays as it is", async () => {
  const onOpenPage = vi.fn();
  const openRow = vi.fn();
  const database = {
    id: "db",
    type: "database",
    title: "Tasks",
    view: "table",
    columns: [{ id: "c", name: "Name", type: "text" }],
    rows: [{ id: "r1", cells: { c: "Landing page" } }],
  } satisfies DatabaseBlock;
  // The row token holds only the row id. The index finds the database it belongs to, which is how
  // openRow gets "db".
  const index = indexDatabases({ home: pageOf("home", "Home", [database]) });
  const around = (content: ReactNode) => (
    <DatabaseIndexContext value={index}>
      <DatabaseActionsContext
        value={{ openRow, updateDatabase: vi.fn(), updateDatabases: vi.fn(), moveDatabase: vi.fn() }}
      >
        {content}
      </DatabaseActionsContext>
    </DatabaseIndexContext>
  );
  // Both dates are equal on purpose: a change must find the pressed chip by its place, not by its
  // text.
  const text = "@[date:2025-03-09] @[date:2025-03-09] @[page:plan|Old] @[row:r1|Landing page]";
  await openBlocks([createBlock("paragraph", text)], { pages, onOpenPage }, around);
  const chips = () => [...firstSurface().querySelectorAll<HTMLElement>(".inline-chip")];

  await page.elementLocator(chips()[2] as HTMLElement).click();
  expect(onOpenPage).toHaveBeenCalledWith("plan");
  await page.elementLocator(chips()[3] as HTMLElement).click();
  expect(openRow).toHaveBeenCalledWith("db", "r1");

  await page.elementLocator(chips()[1] as HTMLElement).click();
  await page.getByRole("button", { name: /March 12, 2025/ }).click();
  // A date token has 18 characters, so two with a space between them fill the first 37.
  await expect.poll(() => contents()[0]?.slice(0, 37)).toBe("@[date:2025-03-09] @[date:2025-03-12]");
  // Closes the calendar of the second chip, so that the last check speaks only of the press on the
  // first.
  await press("{Escape}");

  // The lock is read from this class at the time of the press, so setting it by hand is enough.
  document.querySelector(".block-editor")?.classList.add("page-locked");
  await page.elementLocator(chips()[0] as HTMLElement).click();
  expect(document.querySelector(".date-popover")).toBeNull();
});

// Both edges of a chip count as touching it: 0 stands before the first one, 20 right behind the
// second. Offset 7 lies within the label "this", 10 within the bare address, and 1 within "see",
// where there is nothing to open.
test.each([
  ["@[page:plan|Old] next", 0, "page plan"],
  ["see @[page:plan|Old]", 20, "page plan"],
  ["see [this](https://a.example/b) now", 7, "https://a.example/b"],
  ["see https://a.example/c now", 10, "https://a.example/c"],
  ["see https://a.example/c now", 1, null],
])("Alt+Enter opens what the caret touches in %s at %i", async (text, at, opened) => {
  // Replaced so that no real tab opens and takes the focus from the test.
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const onOpenPage = vi.fn();
  const block = createBlock("paragraph", text);
  await openBlocks([block], { pages, onOpenPage });
  focusBlock(block.id, at);
  await expect.poll(() => document.activeElement).toBe(firstSurface());
  await press("{Alt>}{Enter}{/Alt}");
  // Both ways of opening go into one list, so a call to the wrong one fails the test too.
  const calls = [
    ...onOpenPage.mock.calls.map(([id]) => `page ${id}`),
    ...open.mock.calls.map(([url]) => url),
  ];
  expect(calls).toEqual(opened === null ? [] : [opened]);
  // Alt+Enter must not split the block as Enter alone does.
  expect(contents()).toEqual([text]);
});

test("a date opened by the keyboard is changed by it, and the caret comes back", async () => {
  await openText("On @[date:2025-03-09]| go");
  await press("{Alt>}{Enter}{/Alt}");
  await expect.element(page.getByRole("dialog", { name: "Date" })).toBeVisible();
  // The arrow moves one day on, from the 9th to the 10th, and Enter takes it.
  await press("{ArrowRight}{Enter}");
  await expect.poll(() => contents()[0]).toBe("On @[date:2025-03-10] go");
  await press("{Escape}");
  // The new token is as long as the old one, so the caret is again at offset 21, right behind the
  // chip.
  await expect.poll(markedText).toBe("On @[date:2025-03-10]| go");
});
