import { expect, test } from "vitest";
import type { Block, ToggleBlock, Workspace } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import type { StudyCard, TextSegment } from "./noteCards.ts";
import { spaceCards } from "./spaceCards.ts";
import { readSpaceData } from "./spaceData.ts";
import { spaceBlock, studyPages } from "./studyFixture.ts";
import { spaceOfPage, spacePages, studySpaces } from "./studySpaces.ts";

const side = (segments: readonly TextSegment[]) =>
  segments.map(({ text, gap }) => (gap ? `[${text}]` : text)).join("");
/** "id: front → back" */
const written = ({ id, front, back, images }: StudyCard) =>
  `${id}: ${side(front)} → ${side(back)}${images ? ` + ${images.join()}` : ""}`;
const cardsOf = (...blocks: (string | Block)[]) => {
  const { notes, space } = studyPages({}, blocks);
  return spaceCards(notes, space.pageId).map(written);
};

test.each([
  ["Question :: Answer", ["b0: Question → Answer"]],
  ["Question::Answer", []],
  ["word ::: meaning", ["b0: word → meaning", "b0#r: meaning → word"]],
  [" :: ==Answer==", []],
  ["==Question== :: ", []],
  ["a :::: b", []],
  ["a :::: b :: c", ["b0: a :::: b → c"]],
  ["a\u00a0::\nb\nc", ["b0: a → b\nc"]],
  ["**Bold** :: _answer_ to [it](https://a.example)", ["b0: Bold → answer to it"]],
  [
    "The ==sun== is a ==star==.",
    ["b0#c0: The [] is a star. → The [sun] is a star.", "b0#c1: The sun is a []. → The sun is a [star]."],
  ],
  ["**A ==highlight== in bold**", []],
  ["== == and ==one==", ["b0#c0: == == and [] → == == and [one]"]],
  ["Who? :: @[user:u1.abc|Ali] met **me**", ["b0: Who? → @Ali met me"]],
  // What a page is called makes no card.
  ["See @[page:p|a :: ==b==]", []],
  ["When? :: @[date:2026-03-01]", ["b0: When? → Mar 1, 2026"]],
])("%s", (text, cards) => expect(cardsOf(text)).toEqual(cards));

const toggle = (content: string, ...children: Block[]): ToggleBlock => ({
  id: "t",
  type: "toggle",
  content,
  open: true,
  children,
});
const picture = {
  id: "i",
  type: "image",
  dataUrl: "data:x",
  fileName: "",
  caption: "",
  alt: "",
  width: 100,
  alignment: "left",
} as Block;

test.each([
  ["two lines", toggle("Why?", paragraph("1", "one"), paragraph("2", "two")), ["t: Why? → one\ntwo"]],
  ["nothing inside", toggle("Why?"), []],
  ["an empty line", toggle("==Why==?", paragraph("1", "")), ["t#c0: []? → [Why]?"]],
  ["a picture alone", toggle("لماذا؟ ", picture), ["t: لماذا؟ →  + data:x"]],
  ["no question", toggle("So", paragraph("1", "a :: b")), ["1: a → b"]],
  ["cards inside", toggle("Why?", paragraph("1", "a :: b")), ["t: Why? → a :: b", "1: a → b"]],
  ["code", { id: "c", type: "code", content: "Question :: Answer" } as Block, []],
  [
    "columns",
    {
      id: "c",
      type: "columns",
      columns: [
        { id: "l", blocks: [paragraph("1", "a :: b")] },
        { id: "r", blocks: [paragraph("2", "c :: d")] },
      ],
    } as Block,
    ["1: a → b", "2: c → d"],
  ],
])("a toggle or another block: %s", (_name, block, cards) => expect(cardsOf(block)).toEqual(cards));

test("after a letter only the block it stands in is read again", () => {
  const { notes, space } = studyPages({}, ["a :: b", "c :: d"]);
  const before = spaceCards(notes, space.pageId);
  const note = notes.pages.Note as Workspace["pages"][string];
  const pages = { ...notes.pages, Note: { ...note, blocks: note.blocks.with(1, paragraph("b1", "c :: e")) } };
  const after = spaceCards({ ...notes, pages }, space.pageId);
  expect(after.map(written)).toEqual(["b0: a → b", "b1: c → e"]);
  expect(after[0]?.front).toBe(before[0]?.front);
});

const tree = workspace([
  page("Book", [
    { id: "c", type: "columns", columns: [{ id: "l", blocks: [spaceBlock()] }] } as Block,
    spaceBlock({}, "second"),
  ]),
  page("1", [], { parentId: "Book" }),
  page("Diary", [], { parentId: "Book", passwordLocked: true }),
  page("1.1", [], { parentId: "1" }),
  page("Day", [], { parentId: "Diary" }),
  page("Not set up", [{ ...spaceBlock({}, "x"), data: null }, spaceBlock({}, "y")]),
  page("Other"),
  page("Template", [spaceBlock({}, "z")], { template: true }),
]);

test("a space is the page of its first block with all pages below it", () => {
  expect(studySpaces(tree)).toMatchObject([{ pageId: "Book", blockId: "space", title: "Book" }]);
  const notes = (unlocked: boolean) => spacePages(tree, "Book", unlocked).map(({ id }) => id);
  expect([notes(false), notes(true)]).toEqual([
    ["Book", "1", "1.1"],
    ["Book", "1", "1.1", "Diary", "Day"],
  ]);
  expect([spacePages(tree, "Day"), spacePages(tree, "gone")]).toEqual([[], []]);
  for (const spaces of [undefined, studySpaces(tree)]) {
    const found = ["Day", "Book", "Other", "Not set up", "constructor"].map(
      (id) => spaceOfPage(tree, id, spaces)?.pageId,
    );
    expect(found).toEqual(["Book", "Book", undefined, undefined, undefined]);
  }
});

test("data that is no space reads as not set up, and lost lists as empty ones", () => {
  expect([null, 1, [], { v: 2 }].map(readSpaceData)).toEqual([undefined, undefined, undefined, undefined]);
  expect(readSpaceData({ v: 1, cards: "?", later: 1 })).toEqual({ v: 1, cards: [], days: {}, later: 1 });
});
