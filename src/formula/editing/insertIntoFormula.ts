/** How a formula reads a property; quotes and backslashes in its name are escaped, as in every text. */
export function propertyCall(name: string): string {
  return `prop("${name.replace(/["\\]/g, "\\$&")}")`;
}

export function emptyCall(name: string): string {
  return `${name}()`;
}

/** The formula with a text in place of its selection, and where the caret goes: between empty parentheses. */
export function insertIntoFormula(
  formula: string,
  inserted: string,
  start = formula.length,
  end = start,
): { formula: string; caret: number } {
  const caret = start + inserted.length - (inserted.endsWith("()") ? 1 : 0);
  return { formula: formula.slice(0, start) + inserted + formula.slice(end), caret };
}
