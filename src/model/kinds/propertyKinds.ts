import type { ColumnType } from "../records.ts";

/**
 * The types of property that store values of their own. What all others store has the form of one of these, and is
 * read, written, pasted, grouped and merged like it.
 */
export type CellForm =
  "text" | "number" | "select" | "multiselect" | "date" | "checkbox" | "person" | "relation" | "files";

/** Types of later versions are shown as texts, too. */
const plainText = "text" satisfies CellForm;

/** What the cells of each type store; null for those that work their values out. A new type begins here. */
const cellForms: { readonly [Type in ColumnType]: CellForm | null } = {
  text: plainText,
  number: "number",
  select: "select",
  multiselect: "multiselect",
  status: "select",
  date: "date",
  person: "person",
  files: "files",
  checkbox: "checkbox",
  url: plainText,
  phone: plainText,
  email: plainText,
  relation: "relation",
  rollup: null,
  formula: null,
  button: null,
  id: null,
  place: plainText,
  created_time: null,
  last_edited_time: null,
  created_by: null,
  last_edited_by: null,
};

export const cellFormOf = (type: ColumnType): CellForm | null =>
  Object.hasOwn(cellForms, type) ? cellForms[type] : plainText;

const isOneOf =
  (...forms: readonly (CellForm | null)[]) =>
  (type: ColumnType): boolean =>
    forms.includes(cellFormOf(type));

/** Values come from the row and from other properties. */
export const isDerivedType = isOneOf(null);
/** Cells choose among options. */
export const isTagType = isOneOf("select", "multiselect");
/** Cells in which people write; the others take a value at once. */
export const isWrittenType = isOneOf("text", "number");
/** Cells hold lists of ids or files, which no other type can read. */
export const isReferenceType = isOneOf("person", "relation", "files");
/** A text says all that there is in a cell: buttons set it, and it can leave the workspace. */
export const isPlainType = (type: ColumnType): boolean => !isDerivedType(type) && !isReferenceType(type);
