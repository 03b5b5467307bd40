/*
 * Packs what a leaving page changed and joins it with what another page stored meanwhile, without
 * touching browser storage.
 */
import { expect, test } from "vitest";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { merging } from "../merging.ts";
import { packLastWords, withLastWords } from "./lastWords.ts";

test("what others deleted since the newest save that both know stays deleted", async () => {
  await merging.fetch();
  const withLines = (...lines: string[]) =>
    workspace([
      page(
        "a",
        lines.map((line) => paragraph(line, line)),
      ),
    ]);
  const saves = [
    { workspace: withLines("first"), trail: ["save 1"] },
    { workspace: withLines("first", "second"), trail: ["save 2", "save 1"] },
  ];
  const left = packLastWords("notes", "left", withLines("first", "second", "last"), saves);

  // The newest save in both lists is "save 2", whose state had "second". The stored state lacks
  // it, so it counts as deleted; measured from "save 1" it would look newly written.
  const joined = withLastWords(withLines("first", "theirs"), ["save 3", "save 2", "save 1"], left);
  const lines = joined?.pages.a?.blocks.map(({ id }) => id).sort();
  expect(lines).toEqual(["first", "last", "theirs"]);
});
