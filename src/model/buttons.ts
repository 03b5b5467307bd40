import type { ButtonAction, ButtonBlock } from "./records.ts";

/** The actions of a button in order; one without any inserts its template. */
export function buttonActions(button: Pick<ButtonBlock, "actions">): ButtonAction[] {
  return button.actions?.length ? button.actions : [{ id: "insert", kind: "insert" }];
}

/** A text with the values of variables in the place of "{name}"; unknown names stay as written. */
export function fillVariables(text: string, variables: ReadonlyMap<string, string>): string {
  return text.replace(/\{([^{}\n\r]+)\}/g, (written, name: string) => variables.get(name.trim()) ?? written);
}
