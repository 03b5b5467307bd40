import type { Column } from "../../../model/records.ts";
import { isDayFirstIn } from "./readDate.ts";
import { type DecimalSign, decimalSignOf } from "./readNumber.ts";

/** What people of a country mean by "1.234" and by "03/04/2025". */
export interface Region {
  decimals: DecimalSign;
  isDayFirst: boolean;
}

/** The region of a locale; without one that of the device. */
export function regionOf(locale?: string): Region {
  const date = new Intl.DateTimeFormat(locale).formatToParts().map(({ type }) => type);
  return {
    decimals: new Intl.NumberFormat(locale).format(1.5).includes(",") ? "," : ".",
    isDayFirst: date.indexOf("day") < date.indexOf("month"),
  };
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
