/*
 * Checks that edits of stored text change what people see and spare the markers around it. Tables
 * give a text before and after, with "|" for the caret or the ends of a selection; `read` and
 * `write` translate that notation. Property tests then try random texts, where places are counted
 * in shown characters and turned into stored offsets by `shownText`. Where letters are typed one
 * by one, each edit is handed to the next call, because it carries the typing state as well as
 * text and caret.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import type { MarkId } from "../../../model/text/inlineMarks.ts";
import { flattenInlineMarks } from "../../../model/text/markedChars.ts";
import { toggleInlineMark } from "../../../model/text/markedText.ts";
import { composedEdit } from "./browserText.ts";
import { editText, linkText } from "./editText.ts";
import { hasStructure, isAtTextEnd, isAtTextStart, shownText, typingOffset } from "./hiddenSpans.ts";

/** "a|b" has its caret between a and b, "a|bc|d" the selection "bc". */
function read(marked: string): { text: string; start: number; end: number } {
  // One bar gives two parts and a caret, two bars give three parts and a selection: "**bo|ld**
  // x|y" starts at 4 and ends at 10. A text in this notation can hold no bar of its own.
  const [before = "", middle = "", after] = marked.split("|");
  const start = before.length;
  return after === undefined
    ? { text: before + middle, start, end: start }
    : { text: before + middle + after, start, end: start + middle.length };
}
const write = ({ text, caret }: { text: string; caret: number }) =>
  `${text.slice(0, caret)}|${text.slice(caret)}`;

/** Types pieces one after the other, as keys do; "⌫" deletes the selection or what is named before the caret. */
function type(marked: string, ...pieces: string[]): string {
  const { text, start, end } = read(marked);
  let [from, to] = [start, end];
  let edit: ReturnType<typeof editText> = { text, caret: start };
  for (const piece of pieces) {
    // The whole edit goes back in as typing state. Without its `marks`, bold would be forgotten
    // after a space; without `typedFrom`, markers typed a moment ago would count as old ones.
    edit = editText(edit.text, from, to, piece, edit);
    from = to = edit.caret;
  }
  return write(edit);
}

// A space before the closing marker would undo the bold, so "**bold|**" becomes "**bold** |" and
// the edit remembers bold in `marks`. The "i" that follows takes bold again and draws the space in
// with it: "**bold i|**". An "s" behind "_it_" would undo the italics, so that word is written
// anew with asterisks.
test.each([
  ["at the end of a bold word", "**bol|** x", ["d"], "**bold|** x"],
  ["behind a bold word", "**bold**| x", ["!"], "**bold**!| x"],
  ["in front of a bold word", "a |**b**", ["x"], "a x|**b**"],
  ["a space at the end of a bold word", "**bold|**", [" "], "**bold** |"],
  ["and bold goes on after it", "**bold|**", [" ", "i", "s"], "**bold is|**"],
  ["a space in the middle of it", "**bo|ld**", [" "], "**bo |ld**"],
  ["a letter right behind italics", "_it_|", ["s"], "*it*s|"],
  ["a space ends code", "`npm|`", [" ", "x"], "`npm` x|"],
  ["a letter belongs to it", "`np|`", ["m"], "`npm|`"],
  ["the marker that was missing", "**bold*|", ["*"], "**bold**|"],
  ["over a whole bold word", "**|bold|** x", ["n"], "**n|** x"],
  ["behind a link", "[a](https://b.c)|", ["x"], "[a](https://b.c)x|"],
  ["over the label of a link", "[|old|](https://b.c)", ["n", "e"], "[ne|](https://b.c)"],
  ["a line break in a bold word", "**a|b**", ["\n"], "**a\n|b**"],
])("typing %s", (_name, before, pieces, after) => expect(type(before, ...pieces)).toBe(after));

// Markers go only when nothing shown is left between them. In the mention, offsets 6 to 9 lie
// inside its token, so the range grows to 2 to 11 and takes the token whole.
test.each([
  ["the last bold letter takes its markers", "x **|b|** y", "x | y"],
  ["a letter of a bold word", "**bo|l|d**", "**bo|d**"],
  ["across the edge of a bold word", "**bo|ld** x|y", "**bo|**y"],
  ["the whole label of a link", "a [|link|](https://b.c) d", "a | d"],
  ["a mention, also when only touched", "a @[pa|ge:|p] b", "a | b"],
  ["a hidden marker alone", "a|**|b**", "a|**b**"],
])("deleting %s", (_name, before, after) => {
  const { text, start, end } = read(before);
  expect(write(editText(text, start, end, ""))).toBe(after);
});

// The caret goes to the side of the marker where the character before it stands; at the very start
// there is none, so it stays inside the bold. The edge of a link's label always counts as outside
// the link, though still inside a mark around it.
test.each([
  ["a **|b** c", "a |**b** c"],
  ["a **b**| c", "a **b|** c"],
  ["**|b**", "**|b**"],
  ["[a|](https://b.c) d", "[a](https://b.c)| d"],
  ["x [|a](https://b.c)", "x |[a](https://b.c)"],
  ["**[a|](https://b.c)**", "**[a](https://b.c)|**"],
])("a caret that the browser reports at %s types at %s", (reported, meant) => {
  const { text, start } = read(reported);
  expect(write({ text, caret: typingOffset(text, start) })).toBe(meant);
});

// In "**ab**" the offsets 0 and 2 look like the same start, and 4 and 6 like the same end. Offset
// 3 lies between the letters and is neither.
test("hidden markers do not hide the edges of a text", () => {
  expect([0, 2, 3].map((offset) => isAtTextStart("**ab**", offset))).toEqual([true, true, false]);
  expect([3, 4, 6].map((offset) => isAtTextEnd("**ab**", offset))).toEqual([false, true, true]);
});

// In the last case the shown text no longer begins with all that stood before the caret, so the
// edit is found by comparing: "o" became "a", and the caret lands behind that letter.
test.each([
  ["where the caret stood, not where the browser wrote", "**bold**|", "bold日本", "**bold**日本|"],
  ["inside the mark when the caret stood there", "**bold|** x", "bold日本 x", "**bold日本|** x"],
  ["over a word that it took back", "a **bold** word|", "a bold ward", "a **bold** wa|rd"],
])("an input method writes %s", (_name, before, shownNow, after) => {
  expect(write(composedEdit({ ...read(before), typing: {} }, shownNow))).toBe(after);
});

// A label keeps its marks inside the new link, and an old link is replaced, not nested. A blank
// selection or one with a line break cannot be a label, so the address takes its place.
test.each([
  ["see |this| now", "see [this](https://a.b/)| now"],
  ["see **|this|** now", "see [**this**](https://a.b/)| now"],
  ["a [|old|](https://c.d) link", "a [old](https://a.b/)| link"],
  ["here | |", "here https://a.b/|"],
  ["|two\nlines|", "https://a.b/|"],
])("a link made of %s", (before, after) => {
  const { text, start, end } = read(before);
  expect(write(linkText(text, start, end, "https://a.b/"))).toBe(after);
});

/** Letters, markers and blanks as people mix them, wanted or not. */
const mixture = fc
  .array(
    fc.constantFrom(
      ..."ab1.(ش) ".split(""),
      ..."__**~=+$`".split(""),
      " ",
      "**",
      "~~",
      "==",
      "++",
      "$$",
      "{red}",
    ),
    { maxLength: 14 },
  )
  .map((pieces) => pieces.join(""));

test("what is typed is stored letter for letter", () => {
  fc.assert(
    fc.property(mixture, mixture, mixture, (before, typed, after) => {
      // Only the typing itself may form marks here. Typing "_a_b" makes a word in italics for a
      // moment, which the "b" undoes; since `typedFrom` shows that it was just typed, nothing is
      // rewritten to save it.
      fc.pre(!hasStructure(before + after));
      let edit: ReturnType<typeof editText> = { text: before + after, caret: before.length };
      for (const letter of typed) edit = editText(edit.text, edit.caret, edit.caret, letter, edit);
      expect(write(edit)).toBe(`${before}${typed}|${after}`);
    }),
    { numRuns: 5000 },
  );
});

/** Each character with its marks; white space has none that anybody sees. */
const looks = (text: string) =>
  flattenInlineMarks(text).chars.map(({ ch, marks }) => (ch.trim() ? `${ch} ${[...marks].sort()}` : ch));

test("words that are typed or deleted leave the marks of all others as they are", () => {
  // Bold right beside italics within a word is more than the markers can say.
  const marks = fc.constantFrom<MarkId>("bold", "strike", "code", "text-red");
  const words = fc.array(fc.constantFrom("a", "b", "c d", " "), { minLength: 2, maxLength: 8 });
  const formatsOf = (mark: fc.Arbitrary<MarkId>) =>
    fc.array(fc.tuple(mark, fc.nat(20), fc.nat(20)), { maxLength: 4 });
  const formats = fc.oneof(formatsOf(marks), formatsOf(fc.constant<MarkId>("italic")));
  fc.assert(
    fc.property(
      words,
      formats,
      fc.nat(),
      fc.constantFrom("", "x", " ", "x y", " x ", "x "),
      (parts, steps, at, typed) => {
        // Offsets up to 20 may lie beyond the text, and a toggle that gives no result leaves the
        // text as it was.
        const text = steps.reduce(
          (current, [mark, a, b]) =>
            toggleInlineMark(current, Math.min(a, b), Math.max(a, b), mark)?.text ?? current,
          parts.join(""),
        );
        const { offsets } = shownText(text);
        const place = at % offsets.length;
        const caret = offsets[place] ?? 0;
        let edit: ReturnType<typeof editText> = { text, caret };
        // Deletes the shown character before the caret. At place 0 there is none: the range then
        // holds at most markers, which is why `removed` is 0 there.
        if (typed === "") edit = editText(text, offsets[place - 1] ?? 0, caret, "");
        for (const letter of typed) edit = editText(edit.text, edit.caret, edit.caret, letter, edit);
        const removed = typed === "" && place > 0 ? 1 : 0;
        const before = looks(text);
        const after = looks(edit.text);
        // With "abc", place 2 and a deletion, the first character must stay as it was, and what
        // follows index 1 must equal the old text from index 2. Typed letters shift that second
        // part by their number.
        expect(after.slice(0, place - removed)).toEqual(before.slice(0, place - removed));
        expect(after.slice(place - removed + typed.length)).toEqual(before.slice(place));
      },
    ),
    { numRuns: 3000 },
  );
});

test("whatever is typed or deleted, people see exactly that change", () => {
  const pieces = [
    "a",
    "b ",
    "**",
    "_",
    "`",
    " ",
    // Its address has none of the letters that are compared: within code it is shown.
    "[l](https://w.y)",
    "{red}",
    "@[page:p|T]",
    "$$",
    "~~",
    "é",
  ];
  const texts = fc.array(fc.constantFrom(...pieces), { maxLength: 12 }).map((parts) => parts.join(""));
  fc.assert(
    fc.property(texts, fc.nat(), fc.nat(3), fc.constantFrom("", "x", " "), (text, at, length, piece) => {
      const { shown, offsets } = shownText(text);
      const from = at % offsets.length;
      const to = Math.min(from + length, shown.length);
      const edit = editText(text, offsets[from] ?? 0, offsets[to] ?? 0, piece);
      expect(edit.caret).toBeGreaterThanOrEqual(0);
      expect(edit.caret).toBeLessThanOrEqual(edit.text.length);
      // Characters that people typed as plain text may become markers, and the other way round.
      const letters = (value: string) => value.replace(/[^abxé]/g, "");
      // An edit that touches a mention takes its whole token, more than the chosen characters, so
      // texts with one are checked only for a caret within bounds.
      const isWhole = !shown.includes("@[");
      if (isWhole)
        expect(letters(shownText(edit.text).shown)).toBe(
          letters(shown.slice(0, from) + piece + shown.slice(to)),
        );
    }),
    { numRuns: 2000 },
  );
});
