/*
 * Walks JSON text and a patch side by side and gathers the new text as pieces, joined once at the
 * end. `patchValue` handles a replacement itself and hands objects and lists on; these call it
 * again for what changes inside them. Each call also answers where the old value ended, since its
 * caller reads on from there. The old bytes are never written to, so a misfit found late leaves
 * them whole.
 */
import { type Patch, PatchMisfit, readItems } from "../../../src/model/merge/patch.ts";

const [quote, backslash, comma] = [0x22, 0x5c, 0x2c];
const [listStart, listEnd, objectStart, objectEnd] = [0x5b, 0x5d, 0x7b, 0x7d];
const [commaText, colonText] = [Buffer.from(","), Buffer.from(":")];

/** A value as pieces of text, and where its old text ends. */
interface Patched {
  pieces: Buffer[];
  end: number;
}

/**
 * Changes JSON text as `applyPatch` changes its value. What stays is copied as bytes, which takes a fraction
 * of the time that reading and writing it would. The text must be valid; throws a `PatchMisfit` when the
 * patch was made for another one.
 */
export function patchJson(bytes: Buffer, patch: Patch): Buffer {
  return Buffer.concat(patchValue(bytes, skipBlanks(bytes, 0), patch).pieces);
}

function patchValue(bytes: Buffer, start: number, patch: Patch): Patched {
  // Checked at run time as well, since `in` would throw a `TypeError` for anything that is no
  // object.
  if (typeof patch !== "object" || patch === null) throw new PatchMisfit();
  if ("to" in patch) return { pieces: [textOf(patch.to)], end: endOfValue(bytes, start) };
  return "fields" in patch ? patchObject(bytes, start, patch.fields) : patchList(bytes, start, patch);
}

const textOf = (value: unknown) => Buffer.from(JSON.stringify(value));

function patchObject(bytes: Buffer, start: number, fields: Record<string, Patch | null>): Patched {
  if (bytes[start] !== objectStart || typeof fields !== "object" || fields === null) throw new PatchMisfit();
  const left = new Map(Object.entries(fields));
  const members: Buffer[][] = [];
  let at = skipBlanks(bytes, start + 1);
  while (bytes[at] !== objectEnd) {
    const keyEnd = endOfString(bytes, at);
    const name = JSON.parse(bytes.toString("utf8", at, keyEnd)) as string;
    // The 1 steps over the colon, which may have blanks on both sides.
    const valueStart = skipBlanks(bytes, skipBlanks(bytes, keyEnd) + 1);
    const patch = left.get(name);
    const { pieces, end } = patch
      ? patchValue(bytes, valueStart, patch)
      : { pieces: [], end: endOfValue(bytes, valueStart) };
    // A changed member keeps its old name and colon as bytes, and one that the patch doesn't
    // mention is copied entirely. With null neither branch applies, which is how a member is
    // removed.
    if (patch) members.push([bytes.subarray(at, valueStart), ...pieces]);
    else if (patch === undefined) members.push([bytes.subarray(at, end)]);
    left.delete(name);
    at = skipComma(bytes, end);
  }
  // What is left named no old member. Removing such a one changes nothing, a whole value is
  // appended as a new member, and a change within it has nothing to work on.
  for (const [name, patch] of left) {
    if (patch === null) continue;
    if (!("to" in patch)) throw new PatchMisfit();
    members.push([textOf(name), colonText, textOf(patch.to)]);
  }
  return { pieces: enclosed("{}", members), end: at + 1 };
}

function patchList(bytes: Buffer, start: number, patch: Extract<Patch, { of: number }>): Patched {
  if (bytes[start] !== listStart) throw new PatchMisfit();
  const next = readItems(patch);
  // Keyed by the index of the old item, since the walk below goes through the old list, whatever
  // order the new one has.
  const patches = new Map(
    next.flatMap((run) => ("patch" in run && run.patch ? [[run.from, run.patch]] : [])),
  );
  /** Where each old item begins and ends. */
  const places: [start: number, end: number][] = [];
  const changed = new Map<number, Buffer[]>();
  let at = skipBlanks(bytes, start + 1);
  while (bytes[at] !== listEnd) {
    const itemPatch = patches.get(places.length);
    const { pieces, end } = itemPatch
      ? patchValue(bytes, at, itemPatch)
      : { pieces: undefined, end: endOfValue(bytes, at) };
    if (pieces) changed.set(places.length, pieces);
    places.push([at, end]);
    at = skipComma(bytes, end);
  }
  // The length is known only after the whole list was walked. It must be checked before the runs
  // look up their places, which might not exist in a shorter list.
  if (places.length !== patch.of) throw new PatchMisfit();
  const items = next.map((run): Buffer[] => {
    if ("item" in run) return [textOf(run.item)];
    // A run is cut out in one piece, with the commas and blanks between its items: from 2 with a
    // count of 3 reaches from the start of item 2 to the end of item 4.
    const [[from], [, to]] = [places[run.from], places[run.from + run.count - 1]] as [
      [number, number],
      [number, number],
    ];
    return changed.get(run.from) ?? [bytes.subarray(from, to)];
  });
  return { pieces: enclosed("[]", items), end: at + 1 };
}

function enclosed([open, close]: string, items: Buffer[][]): Buffer[] {
  const pieces = items.flatMap((item, index) => (index > 0 ? [commaText, ...item] : item));
  return [Buffer.from(open as string), ...pieces, Buffer.from(close as string)];
}

function skipBlanks(bytes: Buffer, from: number): number {
  let at = from;
  // Past the end of the text the byte is undefined, which fails the comparison and ends the loop.
  while ((bytes[at] as number) <= 0x20) at++;
  return at;
}

function skipComma(bytes: Buffer, from: number): number {
  const at = skipBlanks(bytes, from);
  return bytes[at] === comma ? skipBlanks(bytes, at + 1) : at;
}

function endOfString(bytes: Buffer, start: number): number {
  let at = start + 1;
  // A backslash takes the next byte along, so an escaped quote doesn't end the text.
  while (bytes[at] !== quote) at += bytes[at] === backslash ? 2 : 1;
  return at + 1;
}

/** Where a value ends; in valid text only the brackets need to be counted. */
function endOfValue(bytes: Buffer, start: number): number {
  let depth = 0;
  for (let at = start; ; at++) {
    const byte = bytes[at];
    // Steps to the closing quote, so brackets inside a text aren't counted. In `[1,"]"]` the depth
    // is 1 from the first byte, the quoted bracket is jumped over, and the last byte brings it to
    // 0: the value ends at 7.
    if (byte === quote) at = endOfString(bytes, at) - 1;
    else if (byte === listStart || byte === objectStart) depth++;
    else if (byte === listEnd || byte === objectEnd) depth--;
    else if (depth > 0 || !isLastOfScalar(bytes, at)) continue;
    if (depth === 0) return at + 1;
  }
}

/** Whether a number or a word such as "true" ends here. */
function isLastOfScalar(bytes: Buffer, at: number): boolean {
  const next = bytes[at + 1];
  return next === undefined || next <= 0x20 || next === comma || next === listEnd || next === objectEnd;
}
