/*
 * Checks text blocks in a real browser: keys, focus, links, equations, code, direction and what is
 * announced. A test opens a page through the fixture, acts on it as people do, and compares the
 * stored blocks or the text with its caret. Most checks poll, because drawing and lazily loaded
 * parts may come later than the key press. Checks without polling state what must already hold at
 * that moment.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import {
  closePage,
  contents,
  currentBlocks,
  firstSurface,
  markedText,
  openBlocks,
  openText,
  press,
} from "../testing/pageFixture.tsx";
import { focusBlock } from "./focusBlock.ts";

// The fixture holds one page at a time, so it is unmounted before the next test, and spies such as
// the one on `window.open` are undone.
afterEach(() => {
  closePage();
  vi.restoreAllMocks();
});

// Each row gives a name, the text with its caret or selection, the keys and the stored texts. In
// the key syntax "[[" stands for one "[", so "[[]milk" types "[]milk". The bold row shows that a
// split closes the markers in the first text and opens them again in the second.
test.each([
  ["Enter in a bold word", "**one |two**", "{Enter}", ["**one** ", "**two**"]],
  ["Enter over a selection", "a|b|c", "{Enter}", ["a", "c"]],
  ["Control and Enter", "a|b", "{Control>}{Enter}{/Control}", ["a", "b"]],
  ["a to-do that is typed", "|", "[[]milk", ["milk"]],
  ["undo keys, which the page answers", "ab|", "{Control>}z{/Control}", ["ab"]],
])("%s", async (_name, before, keys, after) => {
  await openText(before);
  await press(keys);
  await expect.poll(contents).toEqual(after);
});

test("Backspace and the arrows leave a text at its edges, hidden markers or not", async () => {
  const [first, second] = [createBlock("paragraph", "one"), createBlock("paragraph", "**two** 2")];
  await openBlocks([first, second]);
  // Offsets count the hidden markers: 4 in "**two** 2" lies after "**tw".
  focusBlock(second.id, 4);
  await expect.poll(markedText).toBe("**tw|o** 2");
  await press("{Home}{ArrowUp}!");
  await expect.poll(markedText).toBe("!|one");
  await press("{Home}{ArrowDown}");
  await expect.poll(markedText).toBe("**|two** 2");
  // The caret stands at offset 2, behind the two asterisks, yet this counts as the start of the
  // text. Backspace therefore joins the blocks instead of deleting a marker, and the caret stays
  // at the seam.
  await press("{Backspace}");
  await expect.poll(contents).toEqual(["!one**two** 2"]);
  await expect.poll(markedText).toBe("!one|**two** 2");
});

test("shortcuts format the selection or the word, and a to-do is ticked", async () => {
  await openText("say |it| loud", { type: "todo" });
  await press("{Control>}b{/Control}");
  await expect.poll(markedText).toBe("say **|it|** loud");
  await press("{Control>}{Alt>}\\{/Alt}{/Control}");
  await expect.poll(markedText).toBe("say |it| loud");
  // In a to-do these keys tick the box, whereas in the paragraph of the table above they split the
  // text.
  await press("{Control>}{Enter}{/Control}");
  await expect.poll(() => currentBlocks()[0]).toMatchObject({ checked: true, content: "say it loud" });
  await page.getByRole("checkbox", { name: "say it loud" }).click();
  await expect.poll(() => currentBlocks()[0]).toMatchObject({ checked: false });
});

test("a toggle folds, and a callout goes through its icons and shows what is in it", async () => {
  const toggle = {
    ...createBlock("toggle", "More"),
    children: [createBlock("paragraph", "inside")],
  } as Block;
  const step = createBlock("bulleted", "the step");
  // This icon is not among those the button goes through, so the press below has to lead to the
  // first of them.
  const callout = { ...createBlock("callout", "Mind"), calloutIcon: "🎯", children: [step] } as Block;
  await openBlocks([toggle, callout]);
  await expect.element(page.getByText("the step")).toBeVisible();
  await page.getByRole("button", { name: "Collapse toggle" }).click();
  await expect.element(page.getByText("inside")).not.toBeInTheDocument();
  await expect
    .element(page.getByRole("button", { name: "Expand toggle" }))
    .toHaveAttribute("aria-expanded", "false");
  await page.getByRole("button", { name: "Change icon" }).click();
  await expect.poll(() => currentBlocks()[1]).toMatchObject({ calloutIcon: "💡" });
});

test("links are followed from a text at rest, and edited as text in a focused one", async () => {
  // The stub keeps a real tab from opening and records the address that was asked for.
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  await openText("see www.example.com and [x](https://a.b/)|");
  await page.elementLocator(firstSurface().querySelector(".md-link") as Element).click();
  expect(open).not.toHaveBeenCalled();
  firstSurface().blur();
  await expect.poll(() => firstSurface().querySelectorAll("a")).toHaveLength(2);
  await page.getByText("www.example.com").click();
  expect(open).toHaveBeenCalledWith("https://www.example.com/", "_blank", "noopener,noreferrer");
});

test("an equation shows its source while the text is edited", async () => {
  await openText("so $$x^2$$ is|");
  const shown = (name: string) =>
    getComputedStyle(firstSurface().querySelector(`.${name}`) as Element).display;
  expect([shown("md-equation-source"), shown("md-equation-view")]).toEqual(["inline", "none"]);
  firstSurface().blur();
  // No polling here: source and view must have changed places as soon as the focus is gone. The
  // drawn formula itself may arrive later and is waited for below.
  expect([shown("md-equation-source"), shown("md-equation-view")]).toEqual(["none", "inline"]);
  const view = () => firstSurface().querySelector(".md-equation-view")?.shadowRoot;
  await expect.poll(() => view()?.querySelector("msup")).toBeTruthy();
  // The formula is drawn in a shadow root, which `textContent` does not include, so the text read
  // from the surface is still the source.
  expect(firstSurface().textContent).toBe("so $$x^2$$ is");
});

test("code keeps tabs, has no shortcuts, and is left with Control and Enter", async () => {
  await openBlocks([{ ...createBlock("code", ""), language: "JavaScript" } as Block]);
  await page.getByRole("textbox", { name: "Code" }).click();
  await press("# if{Enter}{Tab}x");
  // In a paragraph "# " would make a heading; here it stays as typed, and Tab writes two spaces.
  await expect.poll(contents).toEqual(["# if\n  x"]);
  expect(document.querySelector(".tok-keyword")?.textContent).toBe("if");
  const area = firstSurface();
  // Equal heights mean that the field has grown with its lines and does not scroll inside.
  expect(area.scrollHeight).toBe(area.clientHeight);
  await page.getByRole("button", { name: "Wrap" }).click();
  await expect.poll(() => currentBlocks()[0]).toMatchObject({ wrap: false });
  await page.getByRole("textbox", { name: "Code" }).click();
  await press("{Control>}{Enter}{/Control}y");
  await expect.poll(contents).toEqual(["# if\n  x", "y"]);
});

test("after Escape in code writing goes on below it", async () => {
  await openBlocks([createBlock("code", "a")]);
  await page.getByRole("textbox", { name: "Code" }).click();
  await press("{Escape}last");
  await expect.poll(contents).toEqual(["a", "last"]);
  await page.getByRole("textbox", { name: "Code" }).click();
  // The first Escape added a paragraph below. This one finds a text already there and moves into
  // it, so there are still two blocks.
  await press("{Escape}{End}!");
  await expect.poll(contents).toEqual(["a", "last!"]);
});

test("keyboards on the screen tell of Enter and Backspace only as edits", async () => {
  // Sends the edit without any key event, so a handler that listens to keys alone would miss it.
  // The event is cancelable so that the editor can do the edit itself.
  const edit = (inputType: string) =>
    document.activeElement?.dispatchEvent(
      new InputEvent("beforeinput", { inputType, bubbles: true, cancelable: true }),
    );
  await openText("**one |two**");
  edit("insertParagraph");
  await expect.poll(markedText).toBe("|**two**");
  expect(contents()).toEqual(["**one** ", "**two**"]);
  edit("deleteContentBackward");
  await expect.poll(markedText).toBe("**one** |**two**");
  await openText("|");
  await press("/head");
  await expect.poll(() => document.querySelector(".slash-menu")).toBeTruthy();
  // With the menu open the same edit chooses the entry for "head" and does not split the text.
  edit("insertParagraph");
  await expect.poll(() => currentBlocks()[0]?.type).toBe("heading1");
});

test("a line with both scripts goes with more of its words, and turns only once the caret has left it", async () => {
  await openBlocks("- iPhone هاتف جديد / - ");
  const directions = () =>
    Array.from(
      document.querySelectorAll(".text-line, .editable-text"),
      (element) => getComputedStyle(element).direction,
    );
  // Two Arabic words outweigh one Latin word, although the line begins with the Latin one. The
  // first two entries are the line and the text of the first item, the rest belong to the second.
  expect(directions().slice(0, 2)).toEqual(["rtl", "rtl"]);
  focusBlock(currentBlocks()[1]?.id ?? "");
  await press("API للمطورين والشركات");
  await expect.poll(() => contents()[1]).toBe("API للمطورين والشركات");
  // The Arabic words are already in the majority, but the caret is still in the line, so it has
  // not turned yet.
  expect(directions().slice(2)).toEqual(["ltr", "ltr"]);
  await press("{ArrowUp}");
  await expect.poll(() => directions().slice(2)).toEqual(["rtl", "rtl"]);
  // Nor does a line turn back while it is shortened.
  await press("{End}{Backspace}{Backspace}{Backspace}{Backspace}{Backspace}");
  // Five deletions remove the last word and the space before it. One word of each script is left,
  // and the direction holds while the caret is there.
  expect(directions().slice(0, 2)).toEqual(["rtl", "rtl"]);
});

test("lists and to-dos say how deep they stand and what is to be done", async () => {
  await openBlocks("- one {- two {[] **milk**}}");
  await expect.element(page.getByRole("textbox", { name: "Bulleted list, level 2" })).toBeVisible();
  // The exact match proves that the asterisks are not part of the name.
  await expect.element(page.getByRole("checkbox", { name: "milk", exact: true })).toBeVisible();
});

test("a block that is moved by the keyboard says where it stands now", async () => {
  await openBlocks("one / two / three");
  focusBlock(currentBlocks()[0]?.id ?? "");
  await expect.poll(markedText).toBe("one|");
  await press("{Control>}{Shift>}{ArrowDown}{/Shift}{/Control}");
  await expect.element(page.getByText("Moved to place 2 of 3")).toBeInTheDocument();
});
