import type { Column } from "../../../model/records.ts";
import { type DateHabits, isDayFirstIn } from "./readDate.ts";
import { type DecimalSign, decimalSignOf } from "./readNumber.ts";

/** What people of a country mean by "1.234" and by "03/04/2025". */
export interface Region extends DateHabits {
  decimals: DecimalSign;
}

/** As programs and models write, wherever they run. */
export const programs: Region = { decimals: ".", isDayFirst: false, locale: "en-US" };

/** Every number in a table asks for it, and working it out takes long. */
const known = new Map<string | undefined, Region>();

/** The region of a locale; without one that of the device. */
export function regionOf(locale?: string): Region {
  const region = known.get(locale);
  if (region) return region;
  const date = new Intl.DateTimeFormat(locale).formatToParts().map(({ type }) => type);
  const read: Region = {
    decimals: new Intl.NumberFormat(locale).format(1.5).includes(",") ? "," : ".",
    isDayFirst: date.indexOf("day") < date.indexOf("month"),
    ...(locale !== undefined && { locale }),
  };
  known.set(locale, read);
  return read;
}

/** How the texts of one column are to be read: as all of them together show, else as in `otherwise`. */
export function regionOfColumn({ type }: Column, texts: readonly string[], otherwise = regionOf()): Region {
  switch (type) {
    case "number":
      return { ...otherwise, decimals: decimalSignOf(texts) ?? otherwise.decimals };
    case "date":
      return { ...otherwise, isDayFirst: isDayFirstIn(texts) ?? otherwise.isDayFirst };
    default:
      return otherwise;
  }
}
