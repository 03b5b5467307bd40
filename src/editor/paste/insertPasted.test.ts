/*
 * Checks `insertPasted` on random nested lists, with or without text before the caret. Each `?`
 * becomes a number of its own, and `(` and `)` stand for the texts around the caret, so a lost,
 * doubled or misplaced piece shows in the joined texts.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";
import { readList } from "../testing/listFixture.ts";
import { insertPasted } from "./insertPasted.ts";

/** Lists as `readList` reads them, nested at random; every text is "?". */
const { list } = fc.letrec<{ list: string }>((tie) => ({
  list: fc
    .array(
      fc.oneof(
        { maxDepth: 2 },
        fc.constantFrom("?", "# ?", "- ?", "> ?", "``` ?", "---"),
        fc
          .tuple(fc.constantFrom("- ", "[x] ", "> "), tie("list"))
          .map(([mark, inner]) => `${mark}? {${inner}}`),
      ),
      { minLength: 1, maxLength: 3 },
    )
    .map((blocks) => blocks.join(" / ")),
}));

/**
 * Keyed by id, so two blocks with the same id would leave one text, and the comparison of pieces
 * would fail.
 */
function textsOf(blocks: readonly Block[]): Map<string, string> {
  const texts = new Map<string, string>();
  for (const block of blocks) {
    if (isTextBlock(block)) texts.set(block.id, block.content);
    for (const [id, text] of textsOf(block.children ?? [])) texts.set(id, text);
  }
  return texts;
}

test("whatever is pasted, every text stands once, and what was behind the caret behind the last of it", () => {
  fc.assert(
    fc.property(list, fc.constantFrom("", "# ", "- {?}"), fc.boolean(), (pasted, target, hasBefore) => {
      // Starting at 10 gives numbers of two digits, which `\d\d` can tell apart even when texts
      // are joined.
      let number = 10;
      const count = (text: string) => text.replace(/\?/g, () => String(number++));
      const [old, inserted] = [count(target), count(pasted)];
      const blocks = readList(old);
      const before = hasBefore ? "(" : "";
      const edit = insertPasted(blocks, blocks[0]?.id ?? "", before, ")", readList(inserted));

      const texts = textsOf(edit?.blocks ?? []);
      const written = [...texts.values()].join("");
      const pieces = (text: string) => (text.match(/\d\d|[()]/g) ?? []).sort();
      // Sorted pieces prove only that nothing is lost or doubled; the order is checked next.
      expect(pieces(written)).toEqual(pieces(`${before})${old}${inserted}`));
      const last = inserted.match(/\d\d/g)?.at(-1) ?? "";
      // What was nested in the old text stays below it.
      if (!old.includes("{")) expect(written).toContain(`${last})`);
      const { id = "", at } = edit?.focus ?? {};
      // From the caret to the end of its block, just the text from behind the caret may stand.
      expect(texts.get(id)?.slice(at as number)).toBe(")");
    }),
  );
});
