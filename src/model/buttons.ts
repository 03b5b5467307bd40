import type { ButtonAction, ButtonBlock } from "./records.ts";

/**
 * The actions of a button in order. One from before there were actions inserts its template; one whose actions
 * were all removed does nothing.
 */
export function buttonActions(button: Pick<ButtonBlock, "actions">): ButtonAction[] {
  return button.actions ?? [{ id: "insert", kind: "insert" }];
}

/** Whether a press only leads to an address, and so works also where nothing can be changed. */
export function onlyOpensAddress(button: Pick<ButtonBlock, "actions">): boolean {
  const others = buttonActions(button).filter(({ kind }) => kind !== "variables" && kind !== "confirm");
  return others.length > 0 && others.every(({ kind }) => kind === "open");
}

/** Why a button rests on a page that can only be read. */
export const restingButton = "This page is read-only, so its buttons change nothing.";

const variable = /\{([^{}\n\r]+)\}/g;

export const hasVariables = (text: string): boolean => text.search(variable) !== -1;

/** A text with the values of variables in the place of "{name}"; unknown names stay as written. */
export function fillVariables(text: string, variables: ReadonlyMap<string, string>): string {
  return text.replace(variable, (written, name: string) => variables.get(name.trim()) ?? written);
}
