import type { ModuleAnswer } from "./moduleResult.ts";

/*
 * Records never change in place, so an answer holds as long as the record it was worked out from. What else it
 * depends on stands in its key.
 */

/** Dashboards may hold dozens of tiles over one database; older answers are those of other days. */
const mostAnswers = 100;

const known = new WeakMap<object, Map<string, ModuleAnswer>>();

/** The answer that was given for the record under the key, or a new one. */
export function cachedAnswer(
  record: object,
  key: readonly (string | number | boolean)[],
  work: () => ModuleAnswer,
): ModuleAnswer {
  const answers = known.get(record) ?? new Map<string, ModuleAnswer>();
  known.set(record, answers);
  const text = JSON.stringify(key);
  const before = answers.get(text);
  if (before) return before;
  const answer = work();
  if (answers.size >= mostAnswers) answers.clear();
  answers.set(text, answer);
  return answer;
}

const serials = new WeakMap<object, number>();
let lastSerial = 0;

/** Tells records apart in keys. */
export function serialOf(record: object): number {
  const serial = serials.get(record) ?? ++lastSerial;
  serials.set(record, serial);
  return serial;
}
