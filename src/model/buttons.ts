import type { ButtonAction, ButtonBlock, CellValue, ColumnType } from "./records.ts";

/**
 * The actions of a button in order. One from before there were actions inserts its template; one whose actions
 * were all removed does nothing.
 */
export function buttonActions(button: Pick<ButtonBlock, "actions">): ButtonAction[] {
  return button.actions ?? [{ id: "insert", kind: "insert" }];
}

/** A text with the values of variables in the place of "{name}"; unknown names stay as written. */
export function fillVariables(text: string, variables: ReadonlyMap<string, string>): string {
  return text.replace(/\{([^{}\n\r]+)\}/g, (written, name: string) => variables.get(name.trim()) ?? written);
}

/** The property types that an edit action can set. */
export const buttonSettableTypes: readonly ColumnType[] = [
  "text",
  "number",
  "select",
  "multiselect",
  "status",
  "date",
  "checkbox",
  "url",
  "email",
  "phone",
  "place",
];

/** The cell value that an edit action writes for the text given in its settings. */
export function coerceActionValue(type: ColumnType, text: string): CellValue {
  switch (type) {
    case "checkbox":
      return /^(true|yes|1|checked)$/i.test(text.trim());
    case "number": {
      const number = text.trim() === "" ? Number.NaN : Number(text);
      // What is no number leaves the cell empty: JSON could not store it, and the cell would change by itself.
      return Number.isFinite(number) ? number : "";
    }
    case "multiselect":
      return text
        .split(",")
        .map((part) => part.trim())
        .filter(Boolean);
    default:
      return text;
  }
}
