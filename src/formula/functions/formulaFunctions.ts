import { dateFunctions } from "./dateFunctions.ts";
import type { FormulaFunction } from "./functionCall.ts";
import { generalFunctions } from "./generalFunctions.ts";
import { lazyFormulaFunctions } from "./lazyFunctions.ts";
import { listFunctions } from "./listFunctions.ts";
import { numberFunctions } from "./numberFunctions.ts";
import { patternFunctions } from "./patternFunctions.ts";
import { textFunctions } from "./textFunctions.ts";

/** The functions whose arguments are evaluated before they run, by name. */
export const eagerFormulaFunctions = new Map<string, FormulaFunction>(
  [generalFunctions, textFunctions, patternFunctions, numberFunctions, dateFunctions, listFunctions].flatMap(
    Object.entries,
  ),
);

/** Every function that a formula can call. */
export const knownFormulaFunctions: ReadonlySet<string> = new Set([
  "prop",
  ...lazyFormulaFunctions.keys(),
  ...eagerFormulaFunctions.keys(),
]);
