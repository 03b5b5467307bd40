/*
 * Checks where the words of a meeting land when the line that the recording began in has changed,
 * moved or gone. Most cases go through put, which gives back the page that was chosen and the
 * texts of its blocks in order.
 */
import { expect, test } from "vitest";
import type { Block, DatabaseBlock, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { putMeetingNotes } from "./putMeetingNotes.ts";

const turns = [
  { speaker: "Anna", text: "It is late." },
  { speaker: "Ben", text: "Yes." },
];
const written = ["**Anna:** It is late.", "**Ben:** Yes."];
/**
 * Offset 6 is right behind "Notes:". In "My Notes: later on" the same spot is 9, so the text is
 * split there and "later on" follows the notes.
 */
const place = { pageId: "a", blockId: "p", content: "Notes: later", at: 6 };

const textsOf = (blocks: readonly Block[] = []) =>
  blocks.map((block) => ("content" in block ? block.content : block.type));
const put = (notes: Workspace, at = place) => {
  // The workspace is frozen, so a change made in place would throw instead of passing unseen.
  const [changed, pageId] = putMeetingNotes(deepFreeze(notes), at, turns);
  return [pageId, textsOf(changed.pages[pageId]?.blocks)];
};

test.each([
  ["an empty line", paragraph("p", ""), written],
  ["the end of a text", paragraph("p", "Notes:"), ["Notes:", ...written]],
  ["a text that has grown", paragraph("p", "My Notes: later on"), ["My Notes:", ...written, "later on"]],
  ["what is no text", { id: "p", type: "divider" } as Block, ["divider", ...written]],
])("the words of a meeting come to %s", (_case, block, expected) => {
  expect(put(workspace([page("a", [block])]))).toEqual(["a", expected]);
});

test("they follow their line to another page and into a row, and find a place without it", () => {
  const line = paragraph("p", "Notes:");
  // Page "a" still exists, but the line wins over the page it used to be on.
  expect(put(workspace([page("a"), page("b", [line])]))).toEqual(["b", ["Notes:", ...written]]);

  const rows = [{ id: "r", cells: {}, blocks: [line] }];
  const database = { id: "db", type: "database", title: "", columns: [], rows } as unknown as DatabaseBlock;
  const [changed] = putMeetingNotes(workspace([page("a", [database])]), place, turns);
  const found = changed.pages.a?.blocks[0] as DatabaseBlock;
  expect(textsOf(found.rows[0]?.blocks)).toEqual(["Notes:", ...written]);

  expect(put(workspace([page("a", [paragraph("other")])]))).toEqual(["a", ["other", ...written]]);
  // With page and line both gone, the id of the new page is known only from the answer.
  const [fresh, pageId] = putMeetingNotes(workspace([page("b")]), place, turns);
  expect([fresh.rootPageIds, textsOf(fresh.pages[pageId]?.blocks)]).toEqual([["b", pageId], written]);
});
