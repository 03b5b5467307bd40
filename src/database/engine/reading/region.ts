import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column } from "../../../model/records.ts";
import { type DateHabits, isDayFirstIn } from "./readDate.ts";
import { decimalSignOf, type NumberHabits } from "./readNumber.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** What people of a country mean by "1.234" and by "03/04/2025". */
export interface Region extends DateHabits, NumberHabits {}

/** As programs and models write, wherever they run. */
export const programs: Region = { decimals: ".", isDayFirst: false, locale: "en-US" };

/** The region of a locale; without one that of the device. */
export const regionOf = rememberByLanguage((locale): Region => {
  const date = new Intl.DateTimeFormat(locale).formatToParts().map(({ type }) => type);
  return {
    decimals: new Intl.NumberFormat(locale).format(1.5).includes(",") ? "," : ".",
    isDayFirst: date.indexOf("day") < date.indexOf("month"),
    ...(locale !== undefined && { locale }),
  };
});

/** How the texts of one column are to be read: as all of them together show, else as in `otherwise`. */
export function regionOfColumn({ type }: Column, texts: readonly string[], otherwise = regionOf()): Region {
  switch (cellFormOf(type)) {
    case "number":
      return { ...otherwise, decimals: decimalSignOf(texts) ?? otherwise.decimals };
    case "date":
      return { ...otherwise, isDayFirst: isDayFirstIn(texts) ?? otherwise.isDayFirst };
    default:
      return otherwise;
  }
}
