/*
 * Types into text blocks with real keys, input methods and raw input events, and compares what is
 * stored with what was pressed. Most tests open a text with its caret or selection drawn as bars,
 * act on it, and poll until the text and the bars are as expected, because the result may come a
 * little later. The later tests let somebody else change, split, join or remove blocks meanwhile,
 * and check that the caret stays with its words.
 */
import fc from "fast-check";
import { afterEach, expect, test } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { createBlock } from "../../model/kinds/textKinds.ts";
import {
  changeElsewhere,
  closePage,
  contents,
  currentBlocks,
  firstSurface,
  joinElsewhere,
  markedText,
  openBlocks,
  openText,
  press,
  removeElsewhere,
  splitElsewhere,
} from "../testing/pageFixture.tsx";
import { focusBlock } from "./focusBlock.ts";

afterEach(closePage);

// Each row gives a name, the text before, the keys and the text after. The side of a closing
// marker on which the caret stands decides how typing goes on: "d" at `**bol|**` becomes bold, "!"
// at `**bold**|` stays plain. Control+B with nothing selected takes the whole word at the caret,
// as in "one tw|o", and where there is none it applies to what is typed next. After Enter, the
// bars show the new block, which holds the caret.
test.each([
  ["a plain word", "ab|", "c d", "abc d|"],
  ["into an empty text", "|", "hi", "hi|"],
  ["closing markers", "**bold*|", "* x", "**bold** x|"],
  ["at the end of a bold word", "**bol|** x", "d", "**bold|** x"],
  ["behind the marker of a bold word", "**bold**| x", "!", "**bold**!| x"],
  ["words that go on in bold", "**one|**", " two", "**one two|**"],
  ["after stepping out of bold", "**one|**", "{ArrowRight} two", "**one** two|"],
  ["a line break at the end", "ab|", "{Shift>}{Enter}{/Shift}c", "ab\nc|"],
  ["a line break in a bold word", "**a|b**", "{Shift>}{Enter}{/Shift}c", "**a\nc|b**"],
  ["over a selection across marks", "a **b|c** d|e", "x", "a **bx|**e"],
  ["at the edge that the arrows reach", "**ab**| c", "{ArrowLeft}{ArrowRight}x", "**abx|** c"],
  ["in front of a bold word at the start", "|**b**", "{Home}a", "**a|b**"],
  ["on after Enter in a bold word", "**o|ne**", "{Enter}x", "**x|ne**"],
  ["on after Enter in front of a link", "a|[b](https://c.de)", "{Enter}x", "x|[b](https://c.de)"],
  ["behind a link", "[ab](https://c.de)|", "{ArrowLeft}{ArrowRight}x", "[ab](https://c.de)x|"],
  ["behind a mention", "@[user:u.1|Ann]| b".replaceAll("|Ann", "¦Ann"), "x", "@[user:u.1¦Ann]x| b"],
  [
    "bold on and off with nothing selected",
    "a |",
    "{Control>}b{/Control}bc{Control>}{/Control}",
    "a **bc|**",
  ],
  ["over words in front of a mark just given", "a |", "{Control>}b{/Control}b{Shift>}{Home}{/Shift}x", "x|"],
  ["in front of a word, with a mark", "a |b", "{Control>}b{/Control}c{Control>}b{/Control} ", "a **c** |b"],
  ["after a word was made bold around the caret", "one tw|o", "{Control>}b{/Control}x", "one **twx|o**"],
  ["after a word was made bold behind it", "one two|", "{Control>}b{/Control}x", "one **twox|**"],
])("typing %s", async (_name, before, keys, after) => {
  await openText(before.replaceAll("¦", ""));
  await press(keys);
  await expect.poll(markedText).toBe(after.replaceAll("¦", ""));
});

/**
 * The key that is pressed with Control, and the marker that its text is stored between. The
 * presses for `~~` and `==` need Shift as well.
 */
const everyMark = [
  ["b", "**"],
  ["i", "_"],
  ["u", "++"],
  ["{Shift>}x{/Shift}", "~~"],
  ["{Shift>}h{/Shift}", "=="],
  ["e", "`"],
];

test.each(everyMark)(
  "a word between two presses of %s stands in %s, and what follows is plain",
  async (key, marker) => {
    const toggle = `{Control>}${key}{/Control}`;
    await openText("so |");
    await press(`${toggle}big`);
    await expect.poll(markedText).toBe(`so ${marker}big|${marker}`);
    // This press changes no text. It only takes the caret from inside the closing marker to behind
    // it, which is why the comma that follows is plain.
    await press(toggle);
    await expect.poll(markedText).toBe(`so ${marker}big${marker}|`);
    await press(`, new ${toggle}two words${toggle} end`);
    await expect.poll(markedText).toBe(`so ${marker}big${marker}, new ${marker}two words${marker} end|`);
  },
);

test.each([
  ["a **b** _c_ d ==e== ~~f~~ `g` {red}h{red} i", "|"],
  ["_x_, _y_ and _z_ done; set _my_var=1 _private_name_ 2*3*4", "|"],
  ["هذا **مهم** و_هنا_ ثم ==نص== عادي _اسم_متغير_ 5", "|"],
  ["and _more_ of **it** ", "see **this** | and [that](https://a.bc)"],
])("%s is stored as it is typed", async (typed, start) => {
  await openText(start);
  // In the key syntax an opening brace or bracket begins the name of a key, so each is doubled to
  // be typed as itself: "{red}" is sent as "{{red}".
  await press(typed.replaceAll(/[{[]/g, "$&$&"));
  await expect.poll(markedText).toBe(start.replace("|", () => `${typed}|`));
});

test("random mixtures of letters, markers and blanks are stored as they are typed", async () => {
  // Neither braces nor brackets are among these, so the keys need no doubling here. An entry can
  // be two characters long, so 25 entries may give a longer text.
  const mixture = fc.array(fc.constantFrom(..."ab1م. __**~=+$`".split(""), " ", "**", "~~", "=="), {
    minLength: 25,
    maxLength: 25,
  });
  const parts = fc.tuple(fc.constantFrom("x|", "x ~a|** y", "**a** | z"), mixture);
  // The fixed seed draws the same ten mixtures in every run, so a failure can be repeated.
  for (const [start, typed] of fc.sample(parts, {
    numRuns: 10,
    seed: 1,
  })) {
    await openText(start);
    await press(typed.join(""));
    // The replacement is a function because the mixtures contain dollar signs: given as a string,
    // "$$" would be put in as a single "$".
    await expect.poll(markedText).toBe(start.replace("|", () => `${typed.join("")}|`));
  }
});

// One press removes what a reader sees as one thing: a whole emoji or a whole mention, but an
// Arabic vowel sign without its letter. When the last bold letter goes, its markers go too. For
// Control with Backspace or Delete a mention is a word of its own, so "two" in "one two@[page:p]"
// stays.
test.each([
  ["a letter", "ab|", "{Backspace}", "a|"],
  ["an emoji of several code points", "a👩‍👩‍👧|b", "{Backspace}", "a|b"],
  ["the same beside bold", "**a👩‍👩‍👧|** b", "{Backspace}", "**a|** b"],
  ["the last bold letter", "x **b|** y", "{Backspace}", "x | y"],
  ["everything", "|abc|", "{Backspace}", "|"],
  ["a mention", "a @[page:p]| b", "{Backspace}", "a | b"],
  ["a mention from in front", "a |@[page:p] b", "{Delete}", "a | b"],
  ["from plain into bold", "**ab**| c", "{Backspace}{Backspace}x", "x| c"],
  ["an Arabic vowel sign alone", "**كَ|** x", "{Backspace}", "**ك|** x"],
  ["a word", "one **two|** x", "{Control>}{Backspace}{/Control}", "one | x"],
  ["a mention as a word", "one two @[page:p]| x", "{Control>}{Backspace}{/Control}", "one two | x"],
  ["a mention beside a word", "one two@[page:p]| x", "{Control>}{Backspace}{/Control}", "one two| x"],
  ["a mention from in front as a word", "one |@[page:p] two", "{Control>}{Delete}{/Control}", "one | two"],
  ["a word behind a mention", "one @[page:p] two| x", "{Control>}{Backspace}{/Control}", "one @[page:p] | x"],
])("deleting %s", async (_name, before, keys, after) => {
  await openText(before);
  await press(keys);
  await expect.poll(markedText).toBe(after);
});

test("an input method is left alone, and its words land where the caret stood", async () => {
  const session = cdp();
  const compose = (text: string) =>
    session.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  await openText("**bold**| x");
  await compose("に");
  // Kept to be compared by identity below: if the surface were drawn anew during the composition,
  // this element would be replaced and the input method would lose its place.
  const composed = firstSurface().querySelector("strong");
  await compose("にほ");
  // The change arrives in the middle of a composition. It must reach the stored text at once,
  // while the elements on the screen stay as they are.
  changeElsewhere(`Hey ${contents()[0]}`);
  await expect.poll(() => contents()[0]).toContain("Hey");
  await compose("にほん");
  expect(firstSurface().querySelector("strong")).toBe(composed);
  // What is committed differs from what was composed last, and takes its place: にほん is gone and 日本
  // stands behind the bold word.
  await session.send("Input.insertText", { text: "日本" });
  await expect.poll(markedText).toBe("Hey **bold**日本| x");

  await openText("|");
  await compose("#");
  // A shortcut has to work from a composition, too: the "# " is used up and leaves an empty text.
  await session.send("Input.insertText", { text: "# " });
  await expect.poll(contents).toEqual([""]);
});

test.each([
  ["|", "set _my_var and **big** _it_, ~a~b **c d**e == f"],
  ["_old_ **x** |", "هذا _اسم_متغير و**مهم** هنا"],
])("a keyboard that composes every word stores it letter for letter, too", async (start, typed) => {
  const session = cdp();
  await openText(start);
  // Cuts the text into runs of letters and single other characters: "_my_var" gives "_", "my", "_"
  // and "var".
  for (const [piece] of typed.matchAll(/\p{L}+|./gu)) {
    // A run of letters is composed as it grows, "s", "se", "set", before it is committed; other
    // characters skip this loop and are inserted directly.
    for (let length = 1; /\p{L}/u.test(piece) && length <= piece.length; length++) {
      const text = piece.slice(0, length);
      await session.send("Input.imeSetComposition", { text, selectionStart: length, selectionEnd: length });
    }
    await session.send("Input.insertText", { text: piece });
  }
  await expect.poll(markedText).toBe(start.replace("|", () => `${typed}|`));
});

test("another person's edit keeps the caret and the selection where they are", async () => {
  await openText("one two| three");
  changeElsewhere("zero one two three");
  await expect.poll(markedText).toBe("zero one two| three");
  changeElsewhere("**zero** one two three");
  await expect.poll(markedText).toBe("**zero** one two| three");
  changeElsewhere("**zero** one two three four");
  await press("{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}");
  changeElsewhere("one two three four");
  await expect.poll(markedText).toBe("one |two| three four");
  // Shows that the selection kept its direction. It was made from right to left, so one more step
  // takes in the blank before "two"; had it been restored the other way round, it would have
  // shrunk to "tw".
  await press("{Shift>}{ArrowLeft}{/Shift}");
  await expect.poll(markedText).toBe("one| two| three four");
});

test("corrections of a word, and edits that nobody announced, land where they are", async () => {
  await openText("**teh** end|");
  const word = firstSurface().querySelector("strong")?.childNodes[1] as Text;
  // The caret stands behind "end", but the correction names its own range, letters 0 to 3 of the
  // bold word. That range has to win, and the caret follows to it.
  const targetRanges = [
    new StaticRange({ startContainer: word, startOffset: 0, endContainer: word, endOffset: 3 }),
  ];
  const correction = {
    inputType: "insertReplacementText",
    data: "the",
    targetRanges,
    bubbles: true,
    cancelable: true,
  };
  firstSurface().dispatchEvent(new InputEvent("beforeinput", correction));
  await expect.poll(markedText).toBe("**the|** end");
  await openText("teh [site](https://a.bc) and **bold**|");
  const [first] = firstSurface().childNodes;
  // The text on the screen is changed without a `beforeinput`, and the `input` event does not say
  // what happened, so the surface has to find the change by itself.
  (first as Text).data = "the ";
  firstSurface().dispatchEvent(new InputEvent("input", { bubbles: true }));
  await expect.poll(contents).toEqual(["the [site](https://a.bc) and **bold**"]);
  await openText("**ab|c** d");
  // The browser swaps the letters on both sides of the caret, which turns "abc" into "acb" inside
  // the bold word.
  document.execCommand("transpose");
  await expect.poll(contents).toEqual(["**acb** d"]);
  await openText("**a**| c");
  document.execCommand("insertText", false, " @");
  await expect.poll(markedText).toBe("**a** @| c");
  await expect.poll(() => document.querySelector(".mention-menu")).toBeTruthy();
});

test("browsers do not format by themselves, and what else is pressed reaches the workspace", async () => {
  await openText("one|");
  const left: string[] = [];
  const listen = (event: KeyboardEvent) => {
    // Gathers only presses that nobody claimed on the way to the window; the length leaves out
    // Control and Shift themselves.
    if (event.key.length === 1 && !event.defaultPrevented) left.push(event.key);
  };
  window.addEventListener("keydown", listen);
  // Control+U belongs to the text and is claimed. Control+Z and Control+Shift+U must get through.
  await press("{Control>}uz{Shift>}U{/Shift}{/Control}");
  window.removeEventListener("keydown", listen);
  expect(left).toEqual(["z", "U"]);
});

test("a text that gets the focus back has its selection still", async () => {
  await openText("ab|cd|e");
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  // The edit comes while another field has the focus, so the remembered selection has to move on
  // by one, from 2 and 4 to 3 and 5.
  changeElsewhere("Xabcde");
  firstSurface().focus();
  await expect.poll(markedText).toBe("Xab|cd|e");
});

test("ticking a task leaves the caret where somebody writes", async () => {
  await openText("ab|c", { type: "todo" });
  await userEvent.click(document.querySelector(".checkbox") as Element);
  expect(currentBlocks()[0]).toMatchObject({ checked: true });
  expect(markedText()).toBe("ab|c");
});

test("when others remove the text with the caret, it goes to the nearest one", async () => {
  await openBlocks(["one", "two", "three"].map((text) => createBlock("paragraph", text)));
  focusBlock(currentBlocks()[1]?.id ?? "", 1);
  await expect.poll(markedText).toBe("t|wo");
  // With a block above, the caret goes to that block's end. The next removal takes the first
  // block, and the caret can only go to the start of the one below.
  removeElsewhere(1);
  await expect.poll(markedText).toBe("one|");
  removeElsewhere(0);
  await expect.poll(markedText).toBe("|three");
});

test("when others split the line with the caret, it goes on with its words", async () => {
  await openText("one two th|ree");
  // The caret stood at 10 and the split lies at 4, so it belongs to the second block now, at 6. In
  // the case below it stands at 2, before the split, and stays in the first block.
  splitElsewhere("one ", "two three");
  await expect.poll(markedText).toBe("two th|ree");
  await press("x");
  expect(contents()).toEqual(["one ", "two thxree"]);

  await openText("on|e two");
  splitElsewhere("one ", "two");
  await press("x");
  expect(contents()).toEqual(["onxe ", "two"]);
});

test("when others join the line with the caret to the one above, it stays in its words", async () => {
  await openBlocks(["one ", "two"].map((text) => createBlock("paragraph", text)));
  focusBlock(currentBlocks()[1]?.id ?? "", 2);
  await expect.poll(markedText).toBe("tw|o");
  // The line above brings four characters, so the caret goes from 2 to 6 in the joined text.
  joinElsewhere();
  await expect.poll(markedText).toBe("one tw|o");
});
