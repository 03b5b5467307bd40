import { tokenizeFormula } from "./tokenizeFormula.ts";

/** How a formula reads a property; quotes and backslashes in its name are escaped, as in every text. */
export function propertyCall(name: string): string {
  return `prop("${name.replace(/["\\]/g, "\\$&")}")`;
}

/**
 * The formula with properties under their new names wherever it reads them; `newNameOf` knows those. One that cannot be
 * read stays as it is.
 */
export function renameInFormula(formula: string, newNameOf: (name: string) => string | undefined): string {
  let tokens: ReturnType<typeof tokenizeFormula>;
  try {
    tokens = tokenizeFormula(formula);
  } catch {
    return formula;
  }
  let renamed = "";
  let copied = 0;
  for (const [index, token] of tokens.entries()) {
    const [open, name, close] = tokens.slice(index + 1, index + 4);
    const isCall =
      token.kind === "ident" && token.value === "prop" && open?.kind === "op" && open.value === "(";
    if (!isCall || name?.kind !== "string" || close?.kind !== "op" || close.value !== ")") continue;
    const newName = newNameOf(name.value);
    if (newName === undefined) continue;
    renamed += formula.slice(copied, token.at) + propertyCall(newName);
    copied = close.at + 1;
  }
  return renamed + formula.slice(copied);
}
