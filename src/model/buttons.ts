import type { ButtonAction, ButtonBlock, ColumnType } from "./records.ts";

/**
 * The actions of a button in order. One from before there were actions inserts its template; one whose actions
 * were all removed does nothing.
 */
export function buttonActions(button: Pick<ButtonBlock, "actions">): ButtonAction[] {
  return button.actions ?? [{ id: "insert", kind: "insert" }];
}

const variable = /\{([^{}\n\r]+)\}/g;

export const hasVariables = (text: string): boolean => text.search(variable) !== -1;

/** A text with the values of variables in the place of "{name}"; unknown names stay as written. */
export function fillVariables(text: string, variables: ReadonlyMap<string, string>): string {
  return text.replace(variable, (written, name: string) => variables.get(name.trim()) ?? written);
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
