import type { DatabaseBlock } from "../../../model/records.ts";
import { isTagType } from "../../engine/properties/propertyTypes.ts";

/** What the entries of a calendar can be coloured by; the first choice, without an id, is nothing. */
export function calendarColors({ columns, colorColumnId }: DatabaseBlock) {
  const tags = columns.filter(({ type }) => isTagType(type));
  const isColored = tags.some(({ id }) => id === colorColumnId);
  return [
    { id: "", label: "No colors", isChosen: !isColored },
    ...tags.map(({ id, name }) => ({
      id,
      label: `Color by ${name || "Untitled"}`,
      isChosen: id === colorColumnId,
    })),
  ];
}

export function colorCalendarBy(
  { colorColumnId: _before, ...calendar }: DatabaseBlock,
  propertyId: string,
): DatabaseBlock {
  return propertyId ? { ...calendar, colorColumnId: propertyId } : calendar;
}
