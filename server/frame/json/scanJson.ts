import { isUtf8 } from "node:buffer";
import { ApiError } from "../apiError.ts";

/** A list or an object that a scan is inside of. */
export interface JsonContainer {
  readonly isList: boolean;
  readonly depth: number;
  /** Around this one; null for the outermost. */
  readonly around: JsonContainer | null;
  /** Where it begins. */
  readonly start: number;
  /** The quoted name of the member that is being read, in an object. */
  keyStart: number;
  keyEnd: number;
  /** For whatever a visitor gathers of it. */
  content?: unknown;
}

/**
 * Is told of every value when it is complete, so of the outermost one last. `own` is the container that the
 * value is, unless it is empty.
 */
export type JsonVisitor = (
  start: number,
  end: number,
  around: JsonContainer | null,
  own: JsonContainer | null,
) => void;

/** Every level takes memory. */
const deepest = 100_000;
/** Bytes between two pauses: a millisecond or two of work. No name of a member is longer. */
const stretch = 128 * 1024;

const [quote, backslash, comma, colon] = [0x22, 0x5c, 0x2c, 0x3a];
const [listStart, listEnd, objectStart, objectEnd] = [0x5b, 0x5d, 0x7b, 0x7d];
const [minus, plus, point, zero, nine, smallE, largeE] = [0x2d, 0x2b, 0x2e, 0x30, 0x39, 0x65, 0x45];
const literals = ["true", "false", "null"].map((text) => Buffer.from(text));

/**
 * Reads through JSON text without building what it says: that takes no memory, whatever somebody sends, and
 * several times less work than `JSON.parse`. Pauses now and then, for `inTurns`. Throws "bad_request" for
 * everything that `JSON.parse` would refuse.
 */
export function* scanJson(bytes: Buffer, visit: JsonVisitor): Generator<undefined, void> {
  if (!isUtf8(bytes)) throw unreadable();
  let container: JsonContainer | null = null;
  let at = skipBlanks(bytes, 0);
  let pauseAt = at + stretch;
  for (;;) {
    if (at > pauseAt) {
      yield;
      pauseAt = at + stretch;
    }
    const start = at;
    const first = bytes[at];
    let end: number;
    if (first === listStart || first === objectStart) {
      const isList = first === listStart;
      const depth: number = container ? container.depth + 1 : 1;
      if (depth > deepest) throw unreadable();
      at = skipBlanks(bytes, at + 1);
      if (bytes[at] !== (isList ? listEnd : objectEnd)) {
        container = { isList, depth, around: container, start, keyStart: 0, keyEnd: 0 };
        if (!isList) at = readKey(bytes, at, container);
        continue;
      }
      end = at + 1;
    } else {
      end = endOfScalar(bytes, at);
      while (end < 0) {
        yield;
        end = endOfString(bytes, -end);
      }
    }

    visit(start, end, container, null);
    // Whatever ends here with this value.
    for (;;) {
      at = skipBlanks(bytes, end);
      if (!container) {
        if (at === bytes.length) return;
        throw unreadable();
      }
      const next = bytes[at];
      if (next === comma) {
        at = skipBlanks(bytes, at + 1);
        if (!container.isList) at = readKey(bytes, at, container);
        break;
      }
      if (next !== (container.isList ? listEnd : objectEnd)) throw unreadable();
      end = at + 1;
      const own: JsonContainer = container;
      container = own.around;
      visit(own.start, end, container, own);
    }
  }
}

const unreadable = () => new ApiError("bad_request");

function skipBlanks(bytes: Buffer, from: number): number {
  let at = from;
  for (let byte = bytes[at]; byte === 0x20 || byte === 0x0a || byte === 0x0d || byte === 0x09; ) {
    byte = bytes[++at];
  }
  return at;
}

/** Notes the name that begins here and answers where its value begins. */
function readKey(bytes: Buffer, at: number, container: JsonContainer): number {
  if (bytes[at] !== quote) throw unreadable();
  container.keyStart = at;
  container.keyEnd = endOfString(bytes, at + 1);
  if (container.keyEnd < 0) throw unreadable();
  const afterKey = skipBlanks(bytes, container.keyEnd);
  if (bytes[afterKey] !== colon) throw unreadable();
  return skipBlanks(bytes, afterKey + 1);
}

function endOfScalar(bytes: Buffer, at: number): number {
  const first = bytes[at];
  if (first === quote) return endOfString(bytes, at + 1);
  if (first === minus || (first !== undefined && first >= zero && first <= nine))
    return endOfNumber(bytes, at);
  for (const literal of literals) {
    const end = at + literal.length;
    if (first === literal[0] && bytes.compare(literal, 0, literal.length, at, end) === 0) return end;
  }
  throw unreadable();
}

/** Where a text ends. After a long stretch of one it answers, as a negative number, from where to read on. */
function endOfString(bytes: Buffer, from: number): number {
  for (let at = from; ; ) {
    if (at > from + stretch) return -at;
    const byte = bytes[at++];
    if (byte === quote) return at;
    if (byte === undefined || byte < 0x20) throw unreadable();
    if (byte === backslash) at = endOfEscape(bytes, at);
  }
}

function endOfEscape(bytes: Buffer, at: number): number {
  const letter = String.fromCharCode(bytes[at] ?? 0);
  if (letter !== "u" && '"\\/bfnrt'.includes(letter)) return at + 1;
  if (letter === "u" && /^[0-9a-f]{4}$/i.test(bytes.toString("latin1", at + 1, at + 5))) return at + 5;
  throw unreadable();
}

function endOfNumber(bytes: Buffer, start: number): number {
  let at = bytes[start] === minus ? start + 1 : start;
  at = bytes[at] === zero ? at + 1 : endOfDigits(bytes, at);
  if (bytes[at] === point) at = endOfDigits(bytes, at + 1);
  const sign = bytes[at + 1];
  if (bytes[at] === smallE || bytes[at] === largeE) {
    at = endOfDigits(bytes, sign === minus || sign === plus ? at + 2 : at + 1);
  }
  return at;
}

function endOfDigits(bytes: Buffer, start: number): number {
  let at = start;
  for (let byte = bytes[at]; byte !== undefined && byte >= zero && byte <= nine; ) byte = bytes[++at];
  if (at === start) throw unreadable();
  return at;
}
