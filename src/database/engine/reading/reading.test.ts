import { expect, test, vi } from "vitest";
import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import type { CellValue } from "../../../model/records.ts";
import { pasteRange } from "../../table/pasteCells.ts";
import { importCsv } from "../csv/importCsv.ts";
import { cellsOf, database, property, row } from "../databaseFixture.ts";
import { changePropertyType, updateProperty } from "../properties/schemaChanges.ts";
import { withEnglishMonth } from "./dateWords.ts";
import { latinText } from "./latinText.ts";
import { readDate, readMoment } from "./readDate.ts";
import { isAmount, readNumber } from "./readNumber.ts";
import { regionOf } from "./region.ts";

type Kind = "number" | "date";

/** The cells of one column after each way in which texts become numbers and dates. */
function waysIn(
  locale: string,
  kind: Kind,
  texts: readonly string[],
): Record<string, (CellValue | undefined)[]> {
  const device = regionOf(locale);
  const columns = [property("Title", "text"), property("Value", kind)];
  const rows = texts.map((text, index) => row(`r${index}`, { value: text }));
  const asText = property("Value", "text");
  const retyped = updateProperty(
    database("d", [property("Title", "text"), asText], rows),
    "value",
    changePropertyType(asText, kind),
    device,
  );
  const range = texts.map((text) => ["x", text]);
  const file = ["Title;Value", ...texts.map((text) => `x;"${text}"`)].join("\n");
  return {
    pasted: cellsOf(
      pasteRange(database("d", columns, []), range, [], ["title", "value"], null, device),
      "value",
    ),
    imported: cellsOf(importCsv(database("d", columns, []), file, {}, device), "value"),
    // What reads the same as it is may stay a text.
    retyped: cellsOf(retyped, "value").map((cell) => (kind === "number" ? Number(cell) : cell)),
  };
}

test.each<[string, Kind, string[], (number | string)[]]>([
  ["en-US", "number", ["$1,234.50", "1,234", "-0.5", "(12.00)"], [1234.5, 1234, -0.5, -12]],
  ["de-DE", "number", ["37,95", "1.234,50 €", "1.234", "-5"], [37.95, 1234.5, 1234, -5]],
  ["fr-FR", "number", ["1\u202F234,50\u00A0€", "12\u00A0345", "1,5\u00A0%"], [1234.5, 12345, 1.5]],
  ["de-CH", "number", ["CHF 1’234.50", "1'234'567", "1.234"], [1234.5, 1234567, 1.234]],
  ["ar-EG", "number", ["١٬٢٣٤٫٥٠", "\u061C-٤٢", "٤٥٪"], [1234.5, -42, 45]],
  ["hi-IN", "number", ["₹12,34,567.50", "12,34,567", "१,२३४"], [1234567.5, 1234567, 1234]],
  ["sv-SE", "number", ["1 234,50 SEK", "\u221212,5"], [1234.5, -12.5]],
  // The rest of the column speaks louder than the device, which decides when nothing else does.
  ["en-US", "number", ["1.234", "37,95"], [1234, 37.95]],
  ["de-DE", "number", ["1,234", "37.95"], [1234, 37.95]],
  ["en-US", "number", ["1.234", "0.500"], [1.234, 0.5]],
  ["de-DE", "number", ["1.234", "0.500", "1.234.567,8", "2,5"], [1234, 0.5, 1234567.8, 2.5]],
  ["de-DE", "number", ["1.234"], [1234]],
  ["en-GB", "number", ["1.234"], [1.234]],

  ["en-US", "date", ["03/04/2025", "12/31/99"], ["2025-03-04", "1999-12-31"]],
  ["en-GB", "date", ["03/04/2025", "05/04/2025"], ["2025-04-03", "2025-04-05"]],
  ["en-US", "date", ["03/04/2025", "13/04/2025", "05/04/2025"], ["2025-04-03", "2025-04-13", "2025-04-05"]],
  ["en-GB", "date", ["03/04/2025", "04/13/2025"], ["2025-03-04", "2025-04-13"]],
  ["en-GB", "date", ["13/04/2025", "04/13/2025", "03/04/2025"], ["2025-04-13", "2025-04-13", "2025-04-03"]],
  ["en-US", "date", ["3.4.2025", "15-Mar-2025", "1-Feb-25"], ["2025-04-03", "2025-03-15", "2025-02-01"]],
  ["nl-NL", "date", ["3-4-2025"], ["2025-04-03"]],
  ["cs-CZ", "date", ["3. 4. 2025"], ["2025-04-03"]],
  ["de-DE", "date", ["31.12.9999"], ["9999-12-31"]],
  ["ko-KR", "date", ["2025. 4. 3.", "2025/04/03"], ["2025-04-03", "2025-04-03"]],
  ["hr-HR", "date", ["03.04.2025.", "3. 4. 1425."], ["2025-04-03", "1425-04-03"]],
  ["fa-IR", "date", ["۱۴۰۵/۹/۱۳", "1405/9/13"], ["۱۴۰۵/۹/۱۳", "1405/9/13"]],
  ["th-TH", "date", ["4/12/2569", "4 ธันวาคม 2569"], ["4/12/2569", "4 ธันวาคม 2569"]],
  ["ar-EG", "date", ["٣\u200F/٤\u200F/٢٠٢٥"], ["2025-04-03"]],
  ["hi-IN", "date", ["3/4/2025", "2025-04", "31/02/2025"], ["2025-04-03", "2025-04-01", "31/02/2025"]],
])("in %s a %s column of %j arrives as %j", (locale, kind, texts, expected) => {
  expect(waysIn(locale, kind, texts)).toEqual({ pasted: expected, imported: expected, retyped: expected });
});

test("a reference too long for a number is none, which would change its last digits", () => {
  expect(
    ["12345678901234567890", "1234567890123456"].map((text) => readNumber(text, regionOf("en-US"))),
  ).toEqual([undefined, 1234567890123456]);
});

/** The regions of the world in their first languages, one of all that write money alike. */
function moneyLocales(): string[] {
  const letters = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];
  const known = new Map<string, string>();
  for (const region of letters.flatMap((first) => letters.map((second) => first + second))) {
    const { language } = new Intl.Locale(`und-${region}`).maximize();
    const locale = `${language}-${region}`;
    const written = (["standard", "accounting"] as const).map((currencySign) =>
      new Intl.NumberFormat(locale, { style: "currency", currency: "CHF", currencySign }).format(-1234567.5),
    );
    known.set(written.join(), locale);
  }
  return [...known.values()];
}

test("money reads back as browsers of any region write it", () => {
  const misread: unknown[] = [];
  const locales = moneyLocales();
  expect(locales.length).toBeGreaterThan(25);
  for (const locale of locales) {
    const region = regionOf(locale);
    for (const currency of ["USD", "CHF", "CZK", "SAR"]) {
      for (const currencyDisplay of ["symbol", "code"] as const) {
        for (const currencySign of ["standard", "accounting"] as const) {
          const options = { style: "currency", currency, currencyDisplay, currencySign } as const;
          const format = new Intl.NumberFormat(locale, { ...options, signDisplay: "exceptZero" });
          for (const number of [-1234567.5, -34, 1234]) {
            const text = format.format(number);
            const read = readNumber(text, region);
            if (read !== number || !isAmount(text, region)) misread.push([locale, text, read]);
          }
        }
      }
    }
  }
  expect(misread).toEqual([]);
});

test.each(["de-DE", "fr-FR", "pt-BR", "ru-RU", "ar-EG", "hi-IN", "en-GB"])(
  "a date reads back as it shows in %s",
  (locale) => {
    for (const month of ["long", "short"] as const) {
      for (let index = 0; index < 12; index++) {
        const day = new Date(2025, index, 3);
        const shown = day.toLocaleDateString(locale, { day: "numeric", month, year: "numeric" });
        const english = withEnglishMonth(latinText(shown), locale);
        expect([shown, parseDateText(english)]).toEqual([shown, day]);
      }
    }
  },
);

test.each(["de-DE", "en-US", "ar-EG", "ar-u-nu-latn"])(
  "a time of day reads back as it shows in %s",
  (locale) => {
    for (const hour of [2, 14]) {
      const moment = new Date(2025, 3, 3, hour, 30);
      const day = moment.toLocaleDateString(locale, { day: "numeric", month: "short", year: "numeric" });
      const time = moment.toLocaleTimeString(locale, { hour: "numeric", minute: "2-digit" });
      for (const shown of [`${day} ${time}`, moment.toLocaleString(locale)])
        expect([shown, readMoment(shown, regionOf(locale))]).toEqual([shown, moment]);
    }
  },
);

test("files separated by commas have decimal points, and keep the times of their dates", () => {
  const tasks = database(
    "d",
    ["Title", "Price", "Due"].map((name, at) =>
      property(name, (["text", "number", "date"] as const)[at] ?? "text"),
    ),
    [],
  );
  const german = regionOf("de-DE");
  const file = 'Title,Price,Due\na,1.234,3/4/2025 9:05\nb,"1,234",3/4/2025 00:00:00';
  const imported = importCsv(tasks, file, {}, german);
  expect(cellsOf(imported, "price")).toEqual([1.234, 1234]);
  expect(cellsOf(imported, "due")).toEqual(["2025-04-03T09:05", "2025-04-03"]);
  // Another column tells that decimals have a comma here.
  const pieces = { ...tasks, columns: [...tasks.columns, property("Pieces", "number")] };
  const mixed = importCsv(pieces, 'Title,Pieces,Price\nWood,1.500,"12,50"', {}, german);
  expect(["pieces", "price"].flatMap((id) => cellsOf(mixed, id))).toEqual([1500, 12.5]);
  // Money has cents: "$3.459" may be thousands of them or a price of petrol.
  const prices = importCsv(tasks, 'Title,Price\na,$3.459\nb,"$1,234"\nc,800 €', {}, german);
  expect(cellsOf(prices, "price")).toEqual(["$3.459", 1234, 800]);
});

test("a day has no time of day where clocks go forward at midnight", () => {
  vi.stubEnv("TZ", "Africa/Cairo");
  const [day, moment] = ["24/4/2026", "24/4/2026 14:30"].map((text) => readDate(text, regionOf("en-GB")));
  vi.unstubAllEnvs();
  expect([day, moment]).toEqual(["2026-04-24", "2026-04-24T14:30"]);
});
