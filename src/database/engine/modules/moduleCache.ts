import type { ModuleAnswer } from "./moduleResult.ts";

/** Records never change in place: each state has a number of its own. */
const serials = new WeakMap<object, number>();
let lastSerial = 0;

function serialOf(record: object): number {
  const serial = serials.get(record) ?? ++lastSerial;
  serials.set(record, serial);
  return serial;
}

/** The tiles of the pages that somebody goes back and forth between. */
const mostAnswers = 200;

/** By tile, and not by record: undo keeps hundreds of states of a database alive. */
const answers = new Map<string, { state: string; answer: ModuleAnswer }>();

/** The last answer of a tile, or a new one when anything that it depends on is another than it was then. */
export function keptAnswer(
  tile: string,
  dependsOn: readonly (object | string | boolean)[],
  work: () => ModuleAnswer,
): ModuleAnswer {
  const state = dependsOn.map((one) => (typeof one === "object" ? serialOf(one) : one)).join("\n");
  const known = answers.get(tile);
  if (known?.state === state) return known.answer;
  const answer = work();
  if (!known && answers.size >= mostAnswers) answers.clear();
  answers.set(tile, { state, answer });
  return answer;
}
