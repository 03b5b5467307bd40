/*
 * Plays an answer that arrives in pieces while somebody else edits the same page. A small harness
 * keeps the page and the blocks last written, as AnswerInPage does, and runs keepKnownBlocks and
 * growAnswer for every piece. The tests cover growth and taking back, edits by others in between,
 * and an answer that was deleted whole.
 */
import { expect, test } from "vitest";
import type { Block } from "../../model/records.ts";
import { deepFreeze, paragraph } from "../../model/workspaceFixture.ts";
import { parseBlockMarkdown } from "../markdown/parseBlockMarkdown.ts";
import { growAnswer, keepKnownBlocks } from "./growAnswer.ts";

/** A page with an empty line, into which an answer comes piece by piece. */
function startAnswer() {
  const line = paragraph("line", "");
  // The blocks are frozen deeply, so a growAnswer that changed its input instead of returning new
  // blocks would throw here.
  const answer = {
    blocks: deepFreeze([paragraph("above"), line, paragraph("below")]),
    known: [line] as readonly Block[],
    put(read: readonly Block[]) {
      // The order matters: ids are carried over from the known blocks first, the page is brought
      // from known to next, and only then does next become known.
      const next = keepKnownBlocks(answer.known, read);
      answer.blocks = deepFreeze(growAnswer(answer.blocks, answer.known, next));
      answer.known = next;
    },
    write: (markdown: string) => answer.put(parseBlockMarkdown(markdown)),
    /** What somebody else does on the page. */
    edit(from: string, to?: string) {
      // Changes the page but not answer.known, which is how an edit by others looks to the answer.
      // Blocks are found by their exact content.
      answer.blocks = answer.blocks.flatMap((block) => {
        if (!("content" in block) || block.content !== from) return [block];
        return to === undefined ? [] : [{ ...block, content: to }];
      });
    },
    // A block without content, such as a table, gives an empty text after its type.
    lines: () => answer.blocks.map((block) => `${block.type}: ${"content" in block ? block.content : ""}`),
  };
  return answer;
}

test("an answer grows where the empty line stood, and gives it back", () => {
  const answer = startAnswer();
  answer.write("# Ti");
  answer.write("# Title\n\n- One");
  // Each write holds the whole answer so far, not only the new part: "# Ti" becomes "# Title", and
  // the item and the table follow.
  answer.write("# Title\n\n- One\n- Two\n\n| a | b |\n| --- | --- |\n| 1 | 2 |");
  expect(answer.lines()).toEqual([
    "paragraph: above",
    "heading1: Title",
    "bulleted: One",
    "bulleted: Two",
    "table: ",
    "paragraph: below",
  ]);
  // Ids are kept by position, so the first block of the answer takes over the id of the empty line
  // even as a heading.
  expect(answer.blocks[1]?.id).toBe("line");
  // One block comes after four, so the first is replaced and the other three are removed.
  answer.put([paragraph("line", "")]);
  expect(answer.blocks).toEqual([paragraph("above"), paragraph("line", ""), paragraph("below")]);
});

test("what others do with its lines stays, also in the line that is being written", () => {
  const answer = startAnswer();
  answer.write("Frist line\n\nSecond line\n\nThird");
  answer.edit("Frist line", "First line");
  answer.edit("Second line");
  answer.edit("Third", "The third");
  // The first two lines read as before, so their known records are reused and the page is left
  // alone there: the correction and the deletion both stay. "Third" became "Third line", which is
  // merged with "The third" to "The third line". "Fourth" is new and goes behind the nearest
  // earlier line still on the page.
  answer.write("Frist line\n\nSecond line\n\nThird line\n\nFourth");
  expect(answer.lines().slice(1, -1)).toEqual([
    "paragraph: First line",
    "paragraph: The third line",
    "paragraph: Fourth",
  ]);
});

test("nothing comes back once the whole answer was deleted", () => {
  const answer = startAnswer();
  answer.write("Some");
  answer.edit("Some");
  // The changed first line is not on the page any more, so it is skipped. "And more" then finds no
  // earlier line to stand behind and is left out too.
  answer.write("Some more\n\nAnd more");
  expect(answer.lines()).toEqual(["paragraph: above", "paragraph: below"]);
});
