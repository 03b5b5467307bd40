import { parseCellText } from "../engine/cells/parseCellText.ts";
import { latinDigits } from "./typedNumber.ts";

/** The stored form of a date as somebody types it; without a year it is in this one. Nothing for other texts. */
export function readTypedDate(typed: string, year = new Date().getFullYear()): string | undefined {
  const text = latinDigits(typed.trim());
  for (const form of [text, `${text} ${year}`, `${text}/${year}`, `${text}.${year}`, `${text}${year}`]) {
    const date = form && parseCellText({ id: "", name: "", type: "date" }, form);
    if (typeof date === "string" && date !== "") return date;
  }
  return undefined;
}
