import { isList, tooComplex } from "../formulaValue.ts";
import { largestValue } from "../values/valueSize.ts";
import { valueToText } from "../values/valueToText.ts";
import type { FormulaFunction, FunctionCall } from "./functionCall.ts";

const mostRepeats = 10_000;

/** Pays for a text before it is made, so that one too long never is. */
function payFor(length: number, { budget }: FunctionCall): void {
  if (length > largestValue) throw tooComplex();
  budget.spendOnText(length);
}

function repeat(call: FunctionCall): string {
  const text = call.text(0);
  const count = Math.min(Math.max(Math.floor(call.number(1)) || 0, 0), mostRepeats);
  payFor(text.length * count, call);
  return text.repeat(count);
}

/** What `padStart` and `padEnd` add to a text. */
function padding(call: FunctionCall): string {
  const length = call.position(1);
  const pad = call.has(2) ? call.text(2) : " ";
  const missing = length - call.text(0).length;
  if (missing <= 0 || pad === "") return "";
  payFor(length, call);
  return pad.repeat(Math.ceil(missing / pad.length)).slice(0, missing);
}

const ofOneText = (compute: (text: string) => string): FormulaFunction => ({
  needs: 1,
  run: (call) => compute(call.text(0)),
});

/** Results are plain values, so links and styles leave their text alone. */
const theTextItself = ofOneText((text) => text);

export const textFunctions: Record<string, FormulaFunction> = {
  concat: {
    needs: 0,
    run({ values, budget }) {
      budget.spendOn(values);
      return values.every(isList) ? values.flat() : values.map(valueToText).join("");
    },
  },
  join: {
    needs: 1,
    run(call) {
      const texts = call.list(0).map(valueToText);
      const separator = call.text(1);
      payFor(separator.length * (texts.length - 1), call);
      return texts.join(separator);
    },
  },
  split: {
    needs: 2,
    run(call) {
      call.spendOnSearch(call.text(0), call.text(1));
      return call.text(0).split(call.text(1));
    },
  },
  // Clamps both ends to the text and swaps them when they stand the wrong way round.
  substring: {
    needs: 2,
    run: (call) => call.text(0).substring(call.position(1), call.has(2) ? call.position(2) : undefined),
  },
  contains: { needs: 2, run: (call) => call.holds(call.text(0), call.text(1)) },
  lower: ofOneText((text) => text.toLowerCase()),
  upper: ofOneText((text) => text.toUpperCase()),
  trim: ofOneText((text) => text.trim()),
  repeat: { needs: 2, run: repeat },
  padStart: { needs: 2, run: (call) => padding(call) + call.text(0) },
  padEnd: { needs: 2, run: (call) => call.text(0) + padding(call) },
  link: theTextItself,
  style: theTextItself,
  unstyle: theTextItself,
};
