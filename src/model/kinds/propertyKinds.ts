import type { ColumnType } from "../records.ts";

/**
 * The types of property that store values of their own. What all others store has the form of one of these, and is
 * read, written, pasted, grouped and filtered like it.
 */
export type CellForm =
  "text" | "number" | "select" | "multiselect" | "date" | "checkbox" | "person" | "relation" | "files";

/** Types of later versions are shown as texts, too. */
const plainText: CellForm = "text";

/** What the cells of each type store; null for those that work their values out. A new type begins here. */
const cellForms = {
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
} as const satisfies { readonly [Type in ColumnType]: CellForm | null };

export type DerivedType = {
  [Type in ColumnType]: (typeof cellForms)[Type] extends null ? Type : never;
}[ColumnType];

export const cellFormOf = (type: ColumnType): CellForm | null =>
  Object.hasOwn(cellForms, type) ? cellForms[type] : plainText;

const typesWith = (...forms: readonly (CellForm | null)[]): readonly ColumnType[] =>
  (Object.keys(cellForms) as ColumnType[]).filter((type) => forms.includes(cellForms[type]));

/** Values come from the row and from other properties. */
export const derivedPropertyTypes = typesWith(null);
/** Cells choose among options. */
export const tagPropertyTypes = typesWith("select", "multiselect");
/** Cells in which people write; the others take a value at once. */
const writtenTypes = typesWith("text", "number");
/** Cells hold lists of ids or files, which no other type can read. */
const referenceTypes = typesWith("person", "relation", "files");
/** Charts and tiles calculate with these. */
export const amountTypes: readonly ColumnType[] = [...typesWith("number"), "formula", "rollup"];
/** What a text alone can say: an action of a button sets these. */
export const buttonSettableTypes = typesWith("text", "number", "select", "multiselect", "date", "checkbox");
/** What templates and the agent leave out when they fill rows. */
export const computedColumnTypes: readonly ColumnType[] = [...derivedPropertyTypes, "relation"];

export const isDerivedType = (type: ColumnType): boolean => derivedPropertyTypes.includes(type);
export const isTagType = (type: ColumnType): boolean => tagPropertyTypes.includes(type);
export const isWrittenType = (type: ColumnType): boolean => writtenTypes.includes(type);
export const isReferenceType = (type: ColumnType): boolean => referenceTypes.includes(type);
/** Cells take pasted texts, and say the same outside the workspace. */
export const isPlainType = (type: ColumnType): boolean => !isDerivedType(type) && !isReferenceType(type);
