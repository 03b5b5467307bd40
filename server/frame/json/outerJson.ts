import { ApiError } from "../apiError.ts";
import { type JsonContainer, scanJson } from "./scanJson.ts";

/** A list or an object that was left as the text it came as. */
export class JsonText {
  constructor(
    readonly text: Buffer,
    /** The texts of an object's own members, by name. */
    readonly members: ReadonlyMap<string, Buffer>,
    /** How many lists and objects its innermost content lies in. */
    readonly depth: number,
  ) {}
}

/** Far more than any honest request has around its documents. */
const mostOuterValues = 250_000;
const listStart = 0x5b;
const objectStart = 0x7b;
const quote = 0x22;
const backslash = 0x5c;

/** Texts of more bytes are read in pieces of about this length. */
const longText = 256 * 1024;

/** Stands in the place of a long text until it is read. */
interface LateText {
  start: number;
  end: number;
  /** The list or object that it belongs to; null for the whole. */
  around: JsonContainer | null;
  name: string | number;
}

/** Reads a quoted text as `JSON.parse` does, with pauses. */
function* readLongText(bytes: Buffer, start: number, end: number): Generator<undefined, string> {
  const pieces: string[] = [];
  const last = end - 1;
  for (let at = start + 1; at < last; yield) {
    const next = at + longText < last ? beforeSign(bytes, at, at + longText) : last;
    pieces.push(JSON.parse(`"${bytes.toString("utf8", at, next)}"`));
    at = next;
  }
  return pieces.join("");
}

/** The nearest place at which no letter and no escaped sign is cut in two. `from` is such a place. */
function beforeSign(bytes: Buffer, from: number, place: number): number {
  let at = place;
  while (((bytes[at] as number) & 0xc0) === 0x80) at--;
  const longestEscape = "\\u0000".length;
  const sign = from + bytes.subarray(from, at).lastIndexOf(backslash);
  if (sign <= at - longestEscape) return at;
  // Of several in a row each second one is an escaped sign itself.
  let first = sign;
  while (first > from && bytes[first - 1] === backslash) first--;
  return (sign - first) % 2 === 0 ? sign : at;
}

export interface OuterJsonOptions {
  mostValues?: number;
  /** Told of values as they are made: each takes more memory than many are long. It can throw. */
  hold?(values: number): void;
}

/** Values between two calls of `hold`. */
const heldAtOnce = 1000;

/**
 * Reads the outer levels of JSON text as `JSON.parse` does. Lists and objects that lie deeper stay text:
 * documents can be megabytes, and nobody here needs more than a few of their fields.
 */
export function* readOuterJson(
  bytes: Buffer,
  levels: number,
  { mostValues = mostOuterValues, hold }: OuterJsonOptions = {},
): Generator<undefined, unknown> {
  let result: unknown;
  let count = 0;
  /** The deepest level inside the value that is being left as text. */
  let deepest = 0;

  const late: LateText[] = [];

  const nameOf = ({ keyStart, keyEnd }: JsonContainer) =>
    JSON.parse(bytes.toString("utf8", keyStart, keyEnd)) as string;
  const read = (start: number, end: number, depth: number, own: JsonContainer | null): unknown => {
    const isContainer = bytes[start] === listStart || bytes[start] === objectStart;
    if (!isContainer) return JSON.parse(bytes.toString("utf8", start, end));
    if (depth <= levels) return own?.content ?? (bytes[start] === listStart ? [] : {});
    const members = (own?.content ?? new Map()) as Map<string, Buffer>;
    return new JsonText(bytes.subarray(start, end), members, Math.max(deepest, depth) - levels);
  };

  yield* scanJson(bytes, (start, end, around, own) => {
    const depth = around ? around.depth : 0;
    if (depth > levels + 1) {
      if (depth > deepest) deepest = depth;
      return;
    }
    if (++count > mostValues) throw new ApiError("too_large");
    if (count % heldAtOnce === 0) hold?.(heldAtOnce);
    if (around && depth === levels + 1) {
      if (around.isList) return;
      around.content ??= new Map();
      (around.content as Map<string, Buffer>).set(nameOf(around), bytes.subarray(start, end));
      return;
    }
    if (around) around.content ??= around.isList ? [] : {};
    const name = !around ? "" : around.isList ? (around.content as unknown[]).length : nameOf(around);
    let value: unknown;
    if (bytes[start] === quote && end - start > longText) {
      value = { start, end, around, name } satisfies LateText;
      late.push(value as LateText);
    } else {
      value = read(start, end, depth + 1, own);
    }
    deepest = 0;
    if (around) setMember(around.content as Record<string, unknown>, name, value);
    else result = value;
  });
  for (const text of late) {
    const { start, end, around, name } = text;
    const holder = around?.content as Record<string, unknown> | undefined;
    // Of several members with one name the last counts.
    if (holder && holder[name] !== text) continue;
    const value = yield* readLongText(bytes, start, end);
    if (holder) setMember(holder, name, value);
    else result = value;
  }
  return result;
}

/** One name has a meaning of its own when it is assigned. */
function setMember(object: Record<string | number, unknown>, name: string | number, value: unknown): void {
  if (name !== "__proto__") object[name] = value;
  else Object.defineProperty(object, name, { value, writable: true, enumerable: true, configurable: true });
}
