import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { findOption } from "../properties/tagOptions.ts";
import { readDate } from "../reading/readDate.ts";
import { readNumber } from "../reading/readNumber.ts";
import { readTick } from "../reading/readTick.ts";
import { type Region, regionOf } from "../reading/region.ts";
import { tagList } from "./cellValues.ts";

/** "$1.2M" is kept as it is written: the number that stood there before would pass for it. */
const hasOneNumber = (text: string) => text.match(/\p{Nd}[\p{Nd}.,\s]*/gu)?.length === 1;

/**
 * A pasted text as a cell value of the property; nothing when it does not fit, and the cell should stay as
 * it is. Tags that are no options yet are for the caller to add. `region` tells which of two numbers or days is meant.
 */
export function parseCellText(
  property: Column,
  pasted: string,
  region: Region = regionOf(),
): CellValue | undefined {
  const text = pasted.trim();
  switch (cellFormOf(property.type)) {
    case "checkbox":
      return readTick(text) ?? false;
    case "multiselect":
      return tagList(property, text).map((part) => findOption(property, part) ?? part);
    case "number":
      return text && (readNumber(text, region) ?? (hasOneNumber(text) ? text : undefined));
    case "date":
      return text && readDate(text, region);
    case "select":
      // The options of a status are its stages: none comes with a text.
      return text && (findOption(property, text) ?? (property.type === "status" ? undefined : text));
    case "person":
      return text && undefined;
    default:
      return text;
  }
}
