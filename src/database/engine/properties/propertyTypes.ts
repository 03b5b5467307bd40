import {
  cellFormOf,
  isDerivedType,
  isPlainType,
  isReferenceType,
} from "../../../model/kinds/propertyKinds.ts";
import type { Column, ColumnType } from "../../../model/records.ts";

export {
  isPlainType,
  isReferenceType,
  isTagType,
  isWrittenType,
} from "../../../model/kinds/propertyKinds.ts";

interface PropertyTypeTexts {
  label: string;
  description: string;
}

/** What the menus say of each type, in their order. They split the list at `relation`. */
const texts: { readonly [Type in ColumnType]: PropertyTypeTexts } = {
  text: { label: "Text", description: "Any plain text" },
  number: { label: "Number", description: "Amounts and counts" },
  select: { label: "Select", description: "One tag from a list" },
  multiselect: { label: "Multi-select", description: "Several tags at once" },
  status: { label: "Status", description: "Progress through stages" },
  date: { label: "Date", description: "A day on the calendar" },
  person: { label: "Person", description: "Assign teammates" },
  files: { label: "Files & media", description: "Attach files and pictures" },
  checkbox: { label: "Checkbox", description: "Done or not done" },
  url: { label: "URL", description: "A clickable web link" },
  phone: { label: "Phone", description: "A phone number" },
  email: { label: "Email", description: "An email address" },
  relation: { label: "Relation", description: "Link rows of another database" },
  rollup: { label: "Rollup", description: "Summarise related rows" },
  formula: { label: "Formula", description: "Calculate from other properties" },
  button: { label: "Button", description: "Run steps with one click" },
  id: { label: "ID", description: "An automatic row number" },
  place: { label: "Place", description: "A location that opens in maps" },
  created_time: { label: "Created time", description: "When the row was added" },
  last_edited_time: { label: "Last edited time", description: "When the row last changed" },
  created_by: { label: "Created by", description: "Who added the row" },
  last_edited_by: { label: "Last edited by", description: "Who changed the row last" },
};

export interface PropertyTypeEntry extends PropertyTypeTexts {
  type: ColumnType;
}

export const propertyTypes: readonly PropertyTypeEntry[] = (Object.keys(texts) as ColumnType[]).map(
  (type) => ({ type, ...texts[type] }),
);

export function propertyTypeLabel(type: ColumnType): string {
  return propertyTypes.find((entry) => entry.type === type)?.label ?? "Text";
}

export const isDerivedProperty = ({ type }: Pick<Column, "type">): boolean => isDerivedType(type);
export const isGroupableType = (type: ColumnType): boolean => !isDerivedType(type) && type !== "files";

/** Whether cells take pasted text, the fill handle and "Clear values". */
export const isPastableProperty = ({ type }: Pick<Column, "type">): boolean =>
  isPlainType(type) || cellFormOf(type) === "person";

/**
 * The types that a property can be turned into. Every row is named by its title property, and the names
 * would be lost where cells can hold no text.
 */
export function offeredPropertyTypes(isTitle: boolean): readonly PropertyTypeEntry[] {
  return isTitle ? propertyTypes.filter(({ type }) => !isReferenceType(type)) : propertyTypes;
}
