import { isPlainObject } from "../merge/deepEqual.ts";

/*
 * Small pieces that say which form a stored record has, and mend what does not hold: the interface relies
 * on that form, wherever a record comes from.
 */

/** Answers the very value when it holds, else the nearest one that does. */
export type Mend = (value: unknown, depth: number) => unknown;
export type Fields = Record<string, Mend>;

const latestTime = 8.64e15;

export const text: Mend = (value) =>
  typeof value === "string" ? value : typeof value === "number" ? String(value) : "";
export const number: Mend = (value) => (Number.isFinite(value) ? value : 0);
export const time: Mend = (value) =>
  Number.isFinite(value) && Math.abs(value as number) <= latestTime ? value : 0;
export const object: Mend = (value) => (isPlainObject(value) ? value : {});
export const anything: Mend = (value) => value;

/** For fields that may be missing: what does not hold is left out. */
export const optional =
  (mend: Mend): Mend =>
  (value, depth) =>
    value === undefined || mend(value, depth) !== value ? undefined : value;
export const optionalList =
  (mend: Mend): Mend =>
  (value, depth) =>
    Array.isArray(value) ? mend(value, depth) : undefined;

export const list =
  (mend: Mend): Mend =>
  (value, depth) => {
    if (!Array.isArray(value)) return [];
    const mended = value.map((item) => mend(item, depth));
    return mended.every((item, index) => item === value[index]) ? value : mended;
  };

export function record(fields: Fields): Mend {
  const entries = Object.entries(fields);
  return (value, depth) => {
    const given = isPlainObject(value) ? value : {};
    let mended = given;
    for (const [name, mend] of entries) {
      const next = mend(given[name], depth);
      if (next === given[name]) continue;
      if (mended === given) mended = { ...given };
      if (next === undefined) delete mended[name];
      else mended[name] = next;
    }
    return mended;
  };
}

/** A list of records; whatever else stands in it goes. */
export function records(fields: Fields): Mend {
  const mendAll = list(record(fields));
  return (value, depth) => {
    const isSound = Array.isArray(value) && value.every(isPlainObject);
    return mendAll(isSound || !Array.isArray(value) ? value : value.filter(isPlainObject), depth);
  };
}

/** What people said about a page or row, if anything. */
export const comments = optionalList(
  records({ id: text, authorId: text, authorName: text, text, createdAt: time }),
);
