import type { CellValue, Column } from "../records.ts";

const splitAtCommas = (text: string): string[] =>
  text
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);

/** The texts in a cell: a list as it is, anything else split at its commas. */
export function valueList(value: CellValue | undefined): string[] {
  if (Array.isArray(value)) return value;
  return value === undefined || value === null ? [] : splitAtCommas(String(value));
}

const tagKey = (parts: readonly string[]) => parts.join().toLowerCase();

/** The tags in a cell. An option that has commas itself is one tag, also among others. */
export function tagList({ options = [] }: Pick<Column, "options">, value: CellValue | undefined): string[] {
  const parts = valueList(value);
  if (Array.isArray(value) || parts.length < 2) return parts;
  const split = options
    .filter((name) => name.includes(","))
    .map((name) => [name, splitAtCommas(name)] as const);
  if (split.length === 0) return parts;
  const names = new Map(split.map(([name, pieces]) => [tagKey(pieces), name]));
  const most = Math.max(...split.map(([, pieces]) => pieces.length));
  const tags: string[] = [];
  for (let at = 0; at < parts.length; at++) {
    let count = Math.min(most, parts.length - at);
    while (count > 1 && !names.has(tagKey(parts.slice(at, at + count)))) count--;
    tags.push(names.get(tagKey(parts.slice(at, at + count))) ?? (parts[at] as string));
    at += count - 1;
  }
  return tags;
}
