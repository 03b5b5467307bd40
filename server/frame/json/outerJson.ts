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

/**
 * Reads the outer levels of JSON text as `JSON.parse` does. Lists and objects that lie deeper stay text:
 * documents can be megabytes, and nobody here needs more than a few of their fields.
 */
export function* readOuterJson(bytes: Buffer, levels: number): Generator<undefined, unknown> {
  let result: unknown;
  let count = 0;
  /** The deepest level inside the value that is being left as text. */
  let deepest = 0;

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
    if (++count > mostOuterValues) throw new ApiError("too_large");
    if (around && depth === levels + 1) {
      if (around.isList) return;
      around.content ??= new Map();
      (around.content as Map<string, Buffer>).set(nameOf(around), bytes.subarray(start, end));
      return;
    }
    const value = read(start, end, depth + 1, own);
    deepest = 0;
    if (!around) {
      result = value;
    } else if (around.isList) {
      around.content ??= [];
      (around.content as unknown[]).push(value);
    } else {
      around.content ??= {};
      setMember(around.content as Record<string, unknown>, nameOf(around), value);
    }
  });
  return result;
}

/** One name has a meaning of its own when it is assigned. */
function setMember(object: Record<string, unknown>, name: string, value: unknown): void {
  if (name !== "__proto__") object[name] = value;
  else Object.defineProperty(object, name, { value, writable: true, enumerable: true, configurable: true });
}
