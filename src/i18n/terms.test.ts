import { expect, test } from "vitest";
import { strayTerms } from "./terms.ts";

test.each([
  ["Write a formula", "اكتب صيغة", "formula"],
  ["Save it as a file", "احفظه بصيغة PDF", undefined],
  ["Formulas and rollups", "المعادلات والتلخيصات", undefined],
  ["Two formulas", "صيغتان", "formula"],
  // The second word of a name is wrong by itself.
  ["Your inbox", "الوارد لديك", "inbox"],
  ["Your inbox", "في صندوق الوارد", undefined],
  ["Your inbox", "لصندوقِ الواردِ", undefined],
  ["Every property", "كل الخصائص", undefined],
  // A verb that shares its letters with a noun.
  ["Record a row", "سجّل صفاً", undefined],
  ["In the records", "في السجلات", "record"],
  ["Views of charts", "طرق عرض فيها مخططات", "chart"],
])("“%s” as “%s”", (english, arabic, thing) => {
  expect(strayTerms(english, arabic)[0]?.thing).toBe(thing);
});
