/*
 * Checks the edits of block lists by writing a list as a short text, changing it and comparing the
 * text that comes out. In these texts " / " stands between blocks, braces hold what is nested, "«a
 * | b»" is a set of columns and "^" is the caret. Tables of cases press keys on a TestPage; other
 * tests call the pure functions on lists from readList and write the result back with writeList.
 * The last test presses keys at random and checks after each step what must hold for all of them.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { readList, TestPage, writeList } from "../testing/listFixture.ts";
import { applyColumnLayout, columnsBlockFromLayout } from "./columnLayouts.ts";
import { indentBlock, setAllToggles } from "./nesting.ts";

// The caret is part of the compared text, so a right list with a misplaced caret fails too. What
// is nested follows the kind that receives it: "one^ / - two {x}" gives "one^two / x" because a
// paragraph nests nothing, while "- one^ / - two {x}" keeps x nested. Code and dividers are never
// joined by Delete.
describe("keys", () => {
  test.each([
    ["# Hello ^world", "enter", "# Hello  / ^world"],
    ["[x] do^ne", "enter", "[x] do / [] ^ne"],
    ["- a / - ^", "enter", "- a / ^"],
    ["- ^ {x / y}", "enter", "^ / x / y"],
    ["> a^ {x}", "enter", "> a {x} / ^"],
    ["- a {x / ^} / b", "enter", "- a {x} / ^ / b"],
    ["- a {- b {^}}", "enter", "- a {- b / ^}"],
    ["- a {^ / x}", "enter", "- a { / ^ / x}"],
    ["- a {x^}", "enter", "- a {x / ^}"],
    ["«x / ^»", "enter", "«x /  / ^»"],
    ["# ^Plan", "backspace", "^Plan"],
    ["- ^a {x}", "backspace", "^a / x"],
    ["one / ^two", "backspace", "one^two"],
    ["**one** / ^**two**", "backspace", "**one^two**"],
    ["_one_ / ^two", "backspace", "*one^*two"],
    ["--- / ^two", "backspace", "--- / ^two"],
    ["one / --- / ^", "backspace", "one / ---"],
    ["^one / two", "backspace", "^one / two"],
    ["- a {^b / c} / d", "backspace", "- a {c} / ^b / d"],
    ["«^ | right» / last", "backspace", "right / last"],
    ["«^a | right»", "backspace", "«^a | right»"],
    ["^", "delete", "^"],
    ["one / ^two / three", "delete", "one^ / three"],
    ["one^ / # two / x", "delete at end", "one^two / x"],
    ["^ / # two", "delete at end", "# ^two"],
    ["- one^ {- two {x} / y}", "delete at end", "- one^two {x / y}"],
    ["- one^ / - two {x}", "delete at end", "- one^two {x}"],
    ["one^ / - two {x}", "delete at end", "one^two / x"],
    ["one^ / --- / two", "delete at end", "one^ / --- / two"],
    ["one^ / ``` *two*", "delete at end", "one^ / ``` *two*"],
    ["**one**^ / **two**", "delete at end", "**one^two**"],
  ])("%s + %s → %s", (before, key, after) => expect(String(new TestPage(before).press(key))).toBe(after));
});

// Text alone can't show which block survived, so ids are compared as well. For "- ^milk {oats}",
// Enter leaves oats with the new empty item above, the first Backspace makes milk a paragraph, and
// the second puts it into that empty item, taking over its kind and oats but keeping the id of
// milk.
test.each([
  ["^Plan", ["enter"], " / ^Plan"],
  ["# ^Plan", ["enter"], "#  / ^Plan"],
  ["# ^Plan", ["enter", "backspace"], "# ^Plan"],
  ["- ^milk {oats}", ["enter", "backspace", "backspace"], "- ^milk {oats}"],
  [" / ^Plan", ["backspace"], "^Plan"],
  ["> {x} / ^Plan", ["backspace"], "> ^Plan {x}"],
  ["^ / # Plan", ["delete at end"], "# ^Plan"],
])("words keep their block when lines above them come and go: %s + %s", (before, keys, after) => {
  const page = new TestPage(before);
  // Finds the block by its words and not by its position, since the keys move it up and down.
  const idOfWords = () =>
    page.everyBlock().find((block) => isTextBlock(block) && /Plan|milk/.test(block.content))?.id;
  const id = idOfWords();
  for (const key of keys) page.press(key);
  expect(String(page)).toBe(after);
  expect(idOfWords()).toBe(id);
});

describe("turning a block into another kind", () => {
  test.each([
    ["- a^ {x / y}", "turn heading1", "# a^ / x / y"],
    ["- a^ {x / y}", "turn todo", "[] a^ {x / y}"],
    ["[x] a^", "turn todo", "[x] a^"],
    ["- Plans^ {x}", "turn page", "(page) / x"],
    ["Intro ^", "/heading1", "# Intro^"],
    ["Intro ^", "/image", "Intro^ / (image)"],
    ["- ^ {x}", "/divider", "--- / ^x"],
    ["Intro ^", "/page", "Intro^ / (page)"],
    ["- ^ {x}", "/page", "(page) / x"],
    ["a ^", "/columns2", "«^a | »"],
    ["- ^ {x}", "/columns2", "«^ | » / x"],
    ["a ^", "/duplicate", "a^ / a"],
    ["a ^", "/inlineEquation", "a $$^x$$"],
    ["^", "type # ", "# ^"],
    ["^", "type ---", "--- / ^"],
    ["^", "type > ", "> ^ {}"],
    ["- ^ {x}", "type ## ", "## ^ / x"],
    ["- ^ {x}", "type > ", "> ^ {x}"],
    ["# ^", "type # ", "# ^"],
  ])("%s + %s → %s", (before, key, after) => expect(String(new TestPage(before).press(key))).toBe(after));

  // The marks around the words don't get into the title.
  test("a page is titled with what the block said", () => {
    expect(new TestPage("**Plans** for 2030^").press("turn page").pages).toEqual(["Plans for 2030"]);
  });
});

// The braces in "> a {}" stand for an empty line in the toggle. It is not counted as a child, so b
// ends up alone in there and not below a blank line.
test("a block is nested at the end of the one above, and an empty line there gives way", () => {
  const blocks = readList("> a {} / b");
  const second = blocks[1]?.id ?? "";
  expect(writeList(indentBlock(blocks, second)?.blocks ?? [])).toBe("> a {b}");
  expect(indentBlock(readList("a / b"), second)).toBeNull();
});

// Four toggles are read, all open: a, b inside it, c in a column, and f below the list item e.
// Only f stays open.
test("all toggles open and close, but not those below list items", () => {
  const blocks = readList("> a {> b {x}} / «> c {x} | d» / - e {> f {x}}");
  const openness = (list = setAllToggles(blocks, false)) => JSON.stringify(list).match(/"open":\w+/g);
  expect(openness()).toEqual(['"open":false', '"open":false', '"open":false', '"open":true']);
  // The very same array must come back when nothing changes: hasClosedToggle compares by identity.
  expect(setAllToggles(blocks, true)).toBe(blocks);
});

// Three columns go into two: the blocks of the surplus one are added to the end of the last that
// remains, so d lands below b and c.
test("a smaller layout keeps every block", () => {
  const [set] = readList("«a | b / c | d»");
  if (set?.type !== "columns") throw new Error("no columns");
  const changed = applyColumnLayout(set, [1, 2]);
  expect(writeList([changed])).toBe("«a | b / c / d»");
  expect(changed.columns.map((column) => column.width)).toEqual([1, 2]);
  // Looks for the key itself, as columns of equal width should carry no width at all, not even an
  // undefined one.
  expect(columnsBlockFromLayout([1, 1]).columns.every((column) => !("width" in column))).toBe(true);
});

// Both changes go through one list handle, and both blocks were read before the first change. The
// second must build on the result of the first, or "ONE" would be overwritten.
test("two edits in one turn both count", () => {
  const page = new TestPage("one^ / two");
  const [one, two] = page.blocks;
  if (!one || !two) throw new Error("no blocks");
  const list = page.listOf(one.id);
  list.fx.updateBlock(one.id, { ...one, content: "ONE" } as typeof one);
  list.fx.updateBlock(two.id, { ...two, content: "TWO" } as typeof two);
  expect(String(page)).toContain("ONE");
  expect(String(page)).toContain("TWO");
});

/** Letters of all texts: no key but deletion may lose one. */
const letters = (page: TestPage) =>
  page
    .everyBlock()
    .map((block) => (isTextBlock(block) ? block.content : ""))
    .join("")
    .replace(/\s/g, "")
    .split("")
    .sort()
    .join("");

// Only keys that keep text in the list are drawn. "turn page" is left out because it takes the
// words of a block away into a title.
test("whatever is pressed, no id stands twice and no text is lost", () => {
  const keys = ["enter", "backspace", "turn heading1", "turn toggle", "turn bulleted", "turn paragraph"];
  // Numbers are drawn without knowing the page and fitted to it later. Zero stands twice among the
  // offsets to make the start of a text likelier, where Enter and Backspace have their special
  // cases.
  const step = fc.record({
    key: fc.constantFrom(...keys, "indent", "outdent", "up", "down"),
    block: fc.nat(30),
    at: fc.constantFrom(0, 0, 1, 2),
  });
  fc.assert(
    fc.property(fc.array(step, { maxLength: 40 }), (steps) => {
      const page = new TestPage("ab / - cd {ef / > gh {ij}} / «kl / - mn | op» / --- / qr / [x] st {uv}");
      const written = letters(page);
      for (const { key, block: index, at } of steps) {
        // Read anew at each step, since the step before may have added, joined or moved blocks.
        // With no text block left the remainder is NaN, nothing is found and the run ends.
        const texts = page.everyBlock().filter(isTextBlock);
        const block = texts[index % texts.length];
        if (!block) break;
        page.focus = { id: block.id, at: Math.min(at, block.content.length) };
        // The list that holds the block now, which may be a nested one or that of a column.
        const list = page.listOf(block.id);
        if (key === "indent") list.edit(indentBlock(list.blocks, block.id));
        else if (key === "outdent") list.props.onOutdent?.([block]);
        else if (key === "up" || key === "down") list.fx.moveFocus(block.id, key === "up" ? -1 : 1);
        else page.press(key);
        // Checked after every step, so that a failure points to the key that caused it. Letters
        // are compared sorted, because moving blocks may change their order.
        const ids = page.everyBlock().map((each) => each.id);
        expect(new Set(ids).size).toBe(ids.length);
        expect(letters(page)).toBe(written);
      }
    }),
    { numRuns: 300 },
  );
});
