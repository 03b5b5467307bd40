import { expect, test } from "vitest";
import { readTypedDate } from "../../database/cells/typedDate.ts";
import { readTypedNumber } from "../../database/cells/typedNumber.ts";
import { isTicked } from "../../database/engine/cells/cellValues.ts";
import { importCsv } from "../../database/engine/csv/importCsv.ts";
import { cellsOf, database, property, row } from "../../database/engine/databaseFixture.ts";
import { changePropertyType, updateProperty } from "../../database/engine/properties/schemaChanges.ts";
import { programs, type Region, regionOf } from "../../database/engine/reading/region.ts";
import { keptActionValue } from "../../database/engine/rows/actionValue.ts";
import { setInRows } from "../../database/engine/rows/cellEdits.ts";
import { readFilterValue } from "../../database/engine/views/filterOperators.ts";
import { matchFilter } from "../../database/engine/views/matchFilter.ts";
import { pasteRange } from "../../database/table/pasteCells.ts";
import type { CellValue, DatabaseBlock } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { addRowsByName } from "../mcp/addRowsByName.ts";
import { context, databaseCalled, run } from "./build/buildFixture.ts";
import { updateRows } from "./build/updateRows.ts";

type Kind = "number" | "date" | "checkbox";
/** Where people write no such thing. */
const notHere = Symbol("not here");
type Way = (text: string, kind: Kind, region: Region) => CellValue | undefined | typeof notHere;

const tableFor = (kind: Kind | "text", cells = {}): DatabaseBlock =>
  database(
    "Budget",
    [property("Title", "text"), property("Value", kind)],
    [row("r", { title: "a", ...cells })],
  );
const lastValue = (block: DatabaseBlock) => cellsOf(block, "value").at(-1);

/** A filter shows the row with the value that its text says, as far as people write one into it. */
const passes = (value: string, cell: CellValue) => matchFilter({ operator: "is", value }, cell as number);

const peoplesWays: Record<string, Way> = {
  typed(text, kind, region) {
    if (kind === "checkbox") return notHere;
    return kind === "number" ? readTypedNumber(text, region) : readTypedDate(text, new Date(2020, 0), region);
  },
  pasted: (text, kind, region) =>
    lastValue(pasteRange(tableFor(kind), [["a", text]], ["r"], ["title", "value"], null, region)),
  imported: (text, kind, region) =>
    lastValue(importCsv(tableFor(kind), `Title;Value\na;"${text}"`, {}, region)),
  retyped(text, kind, region) {
    const column = property("Value", "text");
    const retyped = updateProperty(
      tableFor("text", { value: text }),
      "value",
      changePropertyType(column, kind),
      region,
    );
    const cell = lastValue(retyped);
    if (kind === "checkbox") return isTicked(cell);
    if (kind === "date") return cell;
    // What is more than an amount stays as it was written.
    return cell === text && Number.isNaN(Number(cell)) ? notHere : Number(cell);
  },
  button(text, kind, region) {
    const kept = keptActionValue(property("Value", kind), text, region) ?? "";
    const by = { userId: "u1", now: 1 };
    return lastValue(setInRows(tableFor(kind), "value", { text: kept, region: programs }, () => true, by));
  },
};

const programsWays: Record<string, Way> = {
  agent(text, kind) {
    const notes = workspace([page("home", [tableFor(kind)])]);
    const rows = [{ id: "r", set: { Value: text } }];
    const [changed] = [run(updateRows, notes, { database: "Budget", rows }).workspace];
    return lastValue(databaseCalled(changed, "Budget"));
  },
  app(text, kind) {
    const notes = workspace([page("home", [tableFor(kind)])]);
    const [changed] = addRowsByName(notes, "Budget", [{ Value: text }], context);
    return lastValue(databaseCalled(changed, "Budget"));
  },
};

test.each([
  ["$1.2M", "en-US"],
  ["Rp 3 M", "id-ID"],
  ["₹ 1,500.00 Cr", "en-IN"],
  ["5 тыс. ₽", "en-US"],
  ["5만원", "ko-KR"],
  ["500 TEUR", "de-DE"],
  ["▲1,234", "ja-JP"],
  ["15.000 €", "en-US"],
  ["Room-5", "en-US"],
  ["5 - done", "en-US"],
  ["~5", "en-US"],
  ["10³", "en-US"],
  ["#DIV/0!", "en-US"],
  ["5 Mds €", "fr-FR"],
  ["ー5", "ja-JP"],
])("“%s” in %s could be several numbers, and stays a text or is refused", (text, locale) => {
  const region = regionOf(locale);
  const read = Object.entries(peoplesWays).map(([name, way]) => [name, way(text, "number", region)]);
  const kept = { typed: undefined, pasted: text, imported: text, retyped: notHere, button: "" };
  expect(Object.fromEntries(read)).toEqual(kept);
  expect(() => programsWays.agent?.(text, "number", region)).toThrow("isn't a valid number");
});

test.each<[text: string, locale: string, kind: Kind, value: CellValue]>([
  ["$1,234.50", "en-US", "number", 1234.5],
  ["1.200", "en-US", "number", 1.2],
  ["1.200", "de-DE", "number", 1200],
  ["1.500,25", "de-DE", "number", 1500.25],
  ["45,5 %", "de-DE", "number", 45.5],
  ["49,- €", "de-DE", "number", 49],
  ["1.234,56-", "de-DE", "number", -1234.56],
  ["-CHF 5", "de-CH", "number", -5],
  ["١٬٥٠٠٫٢٥", "ar-EG", "number", 1500.25],
  ["١٢٫٥-", "ar-EG", "number", -12.5],
  ["１２３", "ja-JP", "number", 123],
  ["12 sign-ups", "en-US", "number", 12],
  ["3 t-shirts", "en-US", "number", 3],
  ["$1,200 (pre-tax)", "en-US", "number", 1200],
  ["Rs.500", "en-US", "number", 500],
  ["Rs. 500/-", "en-US", "number", 500],
  ["$ (1,234.56)", "en-US", "number", -1234.56],
  ["(5.00 ر.س.)", "en-US", "number", -5],
  ["-US $5", "en-US", "number", -5],
  ["1.234,56 Euro", "de-DE", "number", 1234.56],
  ["CHF-34.50", "de-CH", "number", -34.5],
  ["Fr.-12.50", "de-CH", "number", -12.5],
  ["EUR-20", "en-US", "number", -20],
  ["Rs-500", "en-US", "number", -500],
  ["₹1,00,000/-", "en-IN", "number", 100_000],
  ["-Ksh 500", "en-KE", "number", -500],
  ["KES-500", "en-KE", "number", -500],
  ["-KES 500", "en-US", "number", -500],
  ["499:-", "sv-SE", "number", 499],
  ["50 Fr.-", "de-CH", "number", 50],
  ["500 Rs/-", "en-US", "number", 500],
  ["1.234,56- EUR", "de-DE", "number", -1234.56],
  ["467.84 ر.س.-", "ar-SA", "number", -467.84],
  ["-RM5", "en-US", "number", -5],
  ["$12 m²", "en-US", "number", 12],
  ["KWD 5.250", "en-US", "number", 5.25],
  ["$3.459", "en-US", "number", 3.459],
  ["1,859 €", "de-DE", "number", 1.859],
  ["$5 T-shirt", "en-US", "number", 5],
  ["3/4/2026", "en-US", "date", "2026-03-04"],
  ["3/4/2026", "en-GB", "date", "2026-04-03"],
  ["03.04.2026", "de-DE", "date", "2026-04-03"],
  ["Freitag, 3. April 2026", "de-DE", "date", "2026-04-03"],
  ["mar. 3 mars 2026", "fr-FR", "date", "2026-03-03"],
  ["الجمعة، ٣ أبريل ٢٠٢٦", "ar-EG", "date", "2026-04-03"],
  ["2026年4月3日", "ja-JP", "date", "2026-04-03"],
  ["Friday, April 3, 2026", "en-US", "date", "2026-04-03"],
  ["ja", "de-DE", "checkbox", true],
  ["WAHR", "de-DE", "checkbox", true],
  ["nein", "de-DE", "checkbox", false],
  ["نعم", "ar-EG", "checkbox", true],
  ["لا", "ar-EG", "checkbox", false],
  ["خطأ", "ar-EG", "checkbox", false],
  ["oui", "fr-FR", "checkbox", true],
  ["Sí", "es-ES", "checkbox", true],
  ["no", "en-US", "checkbox", false],
])("“%s” in %s is the %s %j wherever it is written", (text, locale, kind, value) => {
  // Models and apps write as programs do, whatever the region.
  const ways = { ...peoplesWays, ...(locale === "en-US" && programsWays) };
  const read = Object.entries(ways).map(([name, way]) => [name, way(text, kind, regionOf(locale))] as const);
  const values = read.filter(([, one]) => one !== notHere);
  expect(values).toEqual(values.map(([name]) => [name, value]));
  if (kind !== "number") return;
  expect(passes(String(readTypedNumber(text, regionOf(locale))), value)).toBe(true);
  if (locale === "en-US") expect(passes(readFilterValue({ type: kind }, text), value)).toBe(true);
});
