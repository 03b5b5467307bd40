/*
 * Joins the groups of help texts into one flat list, giving each entry its group and a name cut
 * from its signature. The cut drops what follows from the first bracket to the end of the line, so
 * `prop("Property")` becomes "prop" and a signature has to stay on one line. Groups and the texts
 * within them keep their order.
 */
import { dateFunctionTexts } from "./dateFunctionTexts.ts";
import type { FunctionText } from "./functionText.ts";
import { generalFunctionTexts } from "./generalFunctionTexts.ts";
import { listFunctionTexts } from "./listFunctionTexts.ts";
import { numberFunctionTexts } from "./numberFunctionTexts.ts";
import { textFunctionTexts } from "./textFunctionTexts.ts";

export interface FormulaFunctionEntry extends FunctionText {
  name: string;
  group: string;
}

const specialFunctionTexts: readonly FunctionText[] = [
  { signature: "id()", description: "The id of this row.", example: "id()" },
  {
    signature: 'prop("Property")',
    description: "The value of another property in this row.",
    example: 'prop("Price")',
  },
];

/**
 * The test looks up each label as a key of the Arabic dictionary, so a renamed group needs a new
 * key.
 */
const groups = [
  { group: "General", texts: generalFunctionTexts },
  { group: "Text", texts: textFunctionTexts },
  { group: "Number", texts: numberFunctionTexts },
  { group: "Date", texts: dateFunctionTexts },
  { group: "List", texts: listFunctionTexts },
  { group: "Special", texts: specialFunctionTexts },
];

/** Every function that people are told about, in the order in which the formula editor shows them. */
export const formulaFunctionReference: readonly FormulaFunctionEntry[] = groups.flatMap(({ group, texts }) =>
  texts.map((text) => ({ name: text.signature.replace(/\(.*/, ""), group, ...text })),
);
