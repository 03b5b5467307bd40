import { rememberByText } from "../../formula/rememberByText.ts";
import { dateValueLabel, parseDateValue } from "../../model/dateValues.ts";

/** A date as cells show it; null for a text that is none. Writing out dates takes long in a table full of them. */
export const readStoredDate = rememberByText((text) => {
  const date = parseDateValue(text);
  return date && { date, label: dateValueLabel(date, false), hasReminder: date.remind !== undefined };
});
