import { foldedText } from "../../../model/searchFolding.ts";
import { latinText } from "./latinText.ts";

/** Signs, then English, Arabic, German, French and Spanish. */
const yes = "1 x ✓ ☑ · true yes done checked · نعم صح صحيح صواب · ja wahr · oui vrai · sí verdadero";
const no = "0 ☐ · false no unchecked · لا خطأ · nein falsch · non faux · no falso";

const answers = new Map<string, boolean>();
for (const [words, answer] of [
  [yes, true],
  [no, false],
] as const)
  for (const word of words.split(/[ ·]+/)) answers.set(foldedText(word), answer);

/** Whether a text says yes or no in any of the languages above; nothing for other texts. */
export const readTick = (text: string): boolean | undefined => answers.get(foldedText(latinText(text)));
