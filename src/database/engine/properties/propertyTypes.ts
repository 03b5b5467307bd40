import { isDerivedType, isPlainType, isReferenceType } from "../../../model/kinds/propertyKinds.ts";
import type { Column, ColumnType } from "../../../model/records.ts";

export {
  isPlainType,
  isReferenceType,
  isTagType,
  isWrittenType,
} from "../../../model/kinds/propertyKinds.ts";

export interface PropertyTypeEntry {
  type: ColumnType;
  label: string;
  description: string;
}

/** Every type of property in the order of the menus, which split the list at `relation`. */
export const propertyTypes: readonly PropertyTypeEntry[] = [
  { type: "text", label: "Text", description: "Any plain text" },
  { type: "number", label: "Number", description: "Amounts and counts" },
  { type: "select", label: "Select", description: "One tag from a list" },
  { type: "multiselect", label: "Multi-select", description: "Several tags at once" },
  { type: "status", label: "Status", description: "Progress through stages" },
  { type: "date", label: "Date", description: "A day on the calendar" },
  { type: "person", label: "Person", description: "Assign teammates" },
  { type: "files", label: "Files & media", description: "Attach files and pictures" },
  { type: "checkbox", label: "Checkbox", description: "Done or not done" },
  { type: "url", label: "URL", description: "A clickable web link" },
  { type: "phone", label: "Phone", description: "A phone number" },
  { type: "email", label: "Email", description: "An email address" },
  { type: "relation", label: "Relation", description: "Link rows of another database" },
  { type: "rollup", label: "Rollup", description: "Summarise related rows" },
  { type: "formula", label: "Formula", description: "Calculate from other properties" },
  { type: "button", label: "Button", description: "Run steps with one click" },
  { type: "id", label: "ID", description: "An automatic row number" },
  { type: "place", label: "Place", description: "A location that opens in maps" },
  { type: "created_time", label: "Created time", description: "When the row was added" },
  { type: "last_edited_time", label: "Last edited time", description: "When the row last changed" },
  { type: "created_by", label: "Created by", description: "Who added the row" },
  { type: "last_edited_by", label: "Last edited by", description: "Who changed the row last" },
];

export function propertyTypeLabel(type: ColumnType): string {
  return propertyTypes.find((entry) => entry.type === type)?.label ?? "Text";
}

export const isDerivedProperty = ({ type }: Pick<Column, "type">): boolean => isDerivedType(type);
export const isGroupableType = (type: ColumnType): boolean => !isDerivedType(type) && type !== "files";

/** Whether cells take pasted text, the fill handle and "Clear values". */
export const isPastableProperty = ({ type }: Pick<Column, "type">): boolean =>
  isPlainType(type) || type === "person";

/**
 * The types that a property can be turned into. Every row is named by its title property, and the names
 * would be lost where cells can hold no text.
 */
export function offeredPropertyTypes(isTitle: boolean): readonly PropertyTypeEntry[] {
  return isTitle ? propertyTypes.filter(({ type }) => !isReferenceType(type)) : propertyTypes;
}
