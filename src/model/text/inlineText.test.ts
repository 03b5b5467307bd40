/*
 * Holds the reading, editing, cutting and joining of marked text to fixed examples, then to random
 * texts. The tables write a selection as bars inside the text: one helper turns them into offsets
 * for the editing calls, another puts them back for comparing. The random part toggles marks over
 * generated texts and checks that no visible character is lost. Last, long repeated pieces bound
 * the time that reading links and marks may take.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";
import {
  escapeLinkTarget,
  hasInlineMarks,
  type InlineNode,
  parseInlineMarks,
  plainInlineText,
  stripColorMarks,
} from "./inlineMarks.ts";
import { splitLinks } from "./links.ts";
import { flattenInlineMarks, serializeInlineMarks } from "./markedChars.ts";
import {
  clearColorFamily,
  clearInlineMarks,
  joinMarkedText,
  splitMarkedText,
  toggleInlineMark,
} from "./markedText.ts";
import { splitMentionChips } from "./mentionChips.ts";

/** A parsed text in one line: bold(…), link to x(…), plain runs in quotes. */
function tree(nodes: InlineNode[]): string {
  return nodes
    .map((node) => {
      if (node.kind === "text") return `'${node.text}'`;
      return `${node.kind === "mark" ? node.mark : `link ${node.href}`}(${tree(node.children)})`;
    })
    .join(" ");
}

// In `**a **b**` the second `**` follows a space and cannot close, so the third does. In `__a__`
// the first `_` is followed by its like and stays plain; of the two at the end only the last
// closes, which gives italic `a_`.
test.each([
  ["**bold** and _it_", "bold('bold') ' and ' italic('it')"],
  ["a**b**c", "'a' bold('b') 'c'"],
  ["snake_case_name", "'snake_case_name'"],
  ["x * y * z", "'x * y * z'"],
  ["** spaced**", "'** spaced**'"],
  ["**unclosed", "'**unclosed'"],
  ["**a **b**", "bold('a **b')"],
  ["~one~ ~~two~~", "strike('one') ' ' strike('two')"],
  ["**a*", "'*' italic('a')"],
  ["__a__", "'_' italic('a_')"],
  ["`a**b`", "code('a**b')"],
  ["$$x_1$$ {red}hot{red} {blue-bg}sea{blue-bg}", "equation('x_1') ' ' text-red('hot') ' ' bg-blue('sea')"],
  ["call [me](tel:+1(555)0100) now", "'call ' link tel:+1(555)0100('me') ' now'"],
  ["[**b**](https://x.y) [no](ftp://x)", "link https://x.y(bold('b')) ' [no](ftp://x)'"],
  ["", ""],
])("%s reads as %s", (text, parsed) => expect(tree(parseInlineMarks(text))).toBe(parsed));

test("plain text drops markers and targets", () => {
  expect(plainInlineText("call [**me**](tel:1) `now`")).toBe("call me now");
  expect(hasInlineMarks("x * y")).toBe(false);
  expect(stripColorMarks("{red}a{red} {x}{blue-bg}b")).toBe("a {x}b");
  expect(escapeLinkTarget("a b(c)\u2003")).toBe("a%20b%28c%29%E2%80%83");
});

/** A text with its selection between bars, or its caret at one. */
function readSelection(marked: string): [text: string, start: number, end: number] {
  const [before = "", middle = "", after] = marked.split("|");
  // A second bar at the very end gives an empty string, so only `undefined` means a caret.
  if (after === undefined) return [before + middle, before.length, before.length];
  return [before + middle + after, before.length, before.length + middle.length];
}
const showSelection = ({ text, start, end }: { text: string; start: number; end: number }) =>
  `${text.slice(0, start)}|${text.slice(start, end)}|${text.slice(end)}`;

// A caret takes the whole word, a partly bold selection becomes bold throughout, and a wholly bold
// one loses the mark. Italic inside a word is written with `*`, since `_` between letters is no
// marker.
test.each([
  ["bold", "he|llo world", "**|hello|** world"],
  ["bold", "|**hello** world|", "**|hello world|**"],
  ["bold", "**|hello|** world", "|hello| world"],
  ["text-blue", "{red}|say|{red} hi", "{blue}|say|{blue} hi"],
  ["bold", "|`code`|", "**`|code|`**"],
  ["italic", "h|ell|o", "h*|ell|*o"],
  ["italic", "one |two| three", "one _|two|_ three"],
  ["bold", "|see [la|bel](https://x.y/a) now", "**|see** [**la|**bel](https://x.y/a) now"],
  ["bold", "|see [label](https://x.y/a)| now", "**|see [label](https://x.y/a)|** now"],
  ["bold", "|**see** [**label**](https://x.y/a)|", "|see [label](https://x.y/a)|"],
  [
    "bold",
    "|hello @[user:u1.ab|Ann] world|".replace("|Ann", "¦Ann"),
    "**|hello** @[user:u1.ab¦Ann] **world|**",
  ],
])("%s over %s gives %s", (mark, before, after) => {
  const [text, start, end] = readSelection(before);
  // A mention holds a bar of its own, so the row writes it as `¦` until the selection is read;
  // both are one code unit, so the offsets hold.
  const chip = (part: string) => part.replaceAll("¦", "|");
  const result = toggleInlineMark(chip(text), start, end, mark as "bold");
  expect(result && showSelection(result)).toBe(chip(after));
});

test("a selection of spaces has nothing to mark", () => {
  expect(toggleInlineMark("a   b", 1, 3, "bold")).toBeNull();
});

test("clearing takes marks and leaves links", () => {
  // A caret, here 2 to 2, clears the whole text: `_b_` loses its mark too.
  expect(clearInlineMarks("**a** [x](tel:123) _b_", 2, 2).text).toBe("a [x](tel:123) b");
  // The end may lie past the text, and only the text colour goes: bold stays.
  expect(clearColorFamily("{red}a **b**{red} c", 0, 99, "text").text).toBe("a **b** c");
});

// A cut inside a label gives both halves the full target. One at the label's start or in the
// target moves out of the link, which stays whole.
test.each([
  ["**hello| world**", "**hello**", " **world**"],
  ["see [la|bel](https://x.y) now", "see [la](https://x.y)", "[bel](https://x.y) now"],
  ["see [|label](https://x.y)", "see ", "[label](https://x.y)"],
  ["[label](https|://x.y) now", "[label](https://x.y)", " now"],
  ["a |drop| b", "a ", " b"],
])("cutting %s", (marked, before, after) =>
  expect(splitMarkedText(...readSelection(marked))).toEqual([before, after]),
);

test("joining merges a mark that runs across the seam", () => {
  // The caret counts in the written text: two for the opening `**` and two for `ab`.
  expect(joinMarkedText("**ab**", "**cd**")).toEqual({ text: "**abcd**", caret: 4 });
});

describe("whatever is written", () => {
  const typedText = fc
    .array(
      fc.constantFrom(..."ab 1م_*~=+`".split(""), "**", "_", "$$", "{red}", "@[page:p1|P]", "[a](tel:1)"),
      { maxLength: 16 },
    )
    .map((pieces) => pieces.join(""));

  test("reading a text and writing it again brings back every letter of it", () => {
    fc.assert(
      fc.property(typedText, (text) => {
        const { chars, plainAt } = flattenInlineMarks(text);
        const written = serializeInlineMarks(chars);
        expect(written.text).toBe(text);
        // Offsets are checked through `plainAt`: for `**a**`, `before` is 2 and 5, `after` is 0
        // and 3, and both map to 0 and 1.
        expect(written.before.map((offset) => plainAt[offset])).toEqual([...chars.keys(), chars.length]);
        expect(written.after.map((offset) => plainAt[offset])).toEqual([...chars.keys(), chars.length]);
      }),
      { numRuns: 3000 },
    );
  });

  const word = fc.constantFrom("a", "b c", " ", "é", "😀", "x1");
  const piece = fc.oneof(
    { weight: 6, arbitrary: word },
    {
      weight: 1,
      arbitrary: fc.constantFrom("@[page:p1|My *page*]", "[a b](https://x.y/z)", "[link](tel:1)"),
    },
  );
  const plainText = fc.array(piece, { minLength: 1, maxLength: 9 }).map((pieces) => pieces.join(""));
  const mark = fc.constantFrom(
    "bold",
    "italic",
    "underline",
    "strike",
    "highlight",
    "text-red",
    "text-blue",
    "bg-red",
  );
  const edits = fc.array(fc.tuple(mark, fc.nat(40), fc.nat(40)), { maxLength: 6 });

  const visible = (text: string) =>
    splitMentionChips(text)
      .map((run) => (run.chip ? run.text : plainInlineText(run.text)))
      .join("");
  const format = (text: string, steps: [string, number, number][]) =>
    steps.reduce((current, [id, a, b]) => {
      // The two random offsets come in any order and may lie past the end. A null result, as for a
      // selection of spaces, leaves the text alone.
      const result = toggleInlineMark(current, Math.min(a, b), Math.max(a, b), id as "bold");
      return result?.text ?? current;
    }, text);

  test("formatting never changes the visible characters, and writing again changes nothing", () => {
    fc.assert(
      fc.property(plainText, edits, (text, steps) => {
        const formatted = format(text, steps);
        expect(visible(formatted)).toBe(visible(text));
        expect(visible(serializeInlineMarks(flattenInlineMarks(formatted).chars).text)).toBe(visible(text));
      }),
      { numRuns: 1500 },
    );
  });

  test("a cut loses no character, and joining the halves brings the text back", () => {
    fc.assert(
      fc.property(plainText, edits, fc.nat(60), (text, steps, at) => {
        const formatted = format(text, steps);
        const [before, after] = splitMarkedText(formatted, at);
        // Each half is read by itself, so it must close its own markers: `**a` and `b**` would
        // show their asterisks.
        expect(visible(before) + visible(after)).toBe(visible(text));
        expect(visible(joinMarkedText(before, after).text)).toBe(visible(text));
      }),
      { numRuns: 1500 },
    );
  });
});

// For `==a ` every later `==` follows a space, so the failed search has to be remembered instead
// of run again at each one. For `**` the outermost pairs wrap all the rest, level by level, until
// the depth limit ends it.
test.each(["a.", "a-", "a.a@", "a@a.1", "==a ", "**", "[a", "$$", "_a "])(
  "a long text of %j is read at once",
  (piece) => {
    const text = piece.repeat(50_000);
    const start = performance.now();
    expect(
      splitLinks(text)
        .map((run) => run.text)
        .join(""),
    ).toBe(text);
    parseInlineMarks(text);
    expect(performance.now() - start).toBeLessThan(2000);
  },
);
