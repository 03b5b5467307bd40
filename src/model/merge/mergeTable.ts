import { deepEqual } from "./deepEqual.ts";
import { isUnchanged, matchLines } from "./matchLines.ts";
import { mergeWords } from "./mergeWords.ts";

type Rows = string[][];

/** A row or column of the merged table, with its place in each version that has it. */
interface MergedLine {
  base?: number;
  local?: number;
  remote?: number;
}

const range = (from: number, to: number) => Array.from({ length: to - from }, (_unused, at) => from + at);
const isEmpty = (line: string[] = []) => line.every((cell) => cell === "");

function columnsOf(rows: Rows): Rows {
  const width = Math.max(0, ...rows.map((row) => row.length));
  return range(0, width).map((column) => rows.map((row) => row[column] ?? ""));
}

const isSame = (a: string[], b: string[]) => isEmpty(a) === isEmpty(b) && isUnchanged(a, b);

/**
 * Lines that both sides added at one place stay both. One that is the same on both sides was merged before;
 * empty ones look alike even so, and count as the same only where one side has more of them.
 */
function mergeAdded(local: Rows, remote: Rows, here: number[], there: number[]): MergedLine[] {
  const countEmpty = (rows: Rows, places: number[]) => places.filter((place) => isEmpty(rows[place])).length;
  const isNewEach = countEmpty(local, here) === countEmpty(remote, there);
  const others = new Set(there);
  const merged = here.map((place): MergedLine => {
    const line = local[place] ?? [];
    const same =
      isEmpty(line) && isNewEach
        ? undefined
        : there.find((at) => others.has(at) && isSame(remote[at] ?? [], line));
    if (same === undefined) return { local: place };
    others.delete(same);
    return { local: place, remote: same };
  });
  return [...merged, ...Array.from(others, (remote) => ({ remote }))];
}

/** The lines of all versions in one order; new ones stand behind the line that they were added to. */
function mergeLines(base: Rows, local: Rows, remote: Rows): MergedLine[] {
  const [here, there] = [matchLines(base, local), matchLines(base, remote)];
  const merged: MergedLine[] = [];
  let [nextHere, nextThere] = [0, 0];
  for (let index = 0; index <= base.length; index++) {
    const isEnd = index === base.length;
    const own = isEnd ? local.length : (here[index] as number);
    const other = isEnd ? remote.length : (there[index] as number);
    const [added, others] = [
      range(nextHere, Math.max(own, nextHere)),
      range(nextThere, Math.max(other, nextThere)),
    ];
    merged.push(...mergeAdded(local, remote, added, others));
    if (!isEnd) {
      merged.push({
        base: index,
        local: own === -1 ? undefined : own,
        remote: other === -1 ? undefined : other,
      });
    }
    if (own !== -1) nextHere = own + 1;
    if (other !== -1) nextThere = other + 1;
  }
  return merged;
}

function mergeCell(base: string | undefined, local: string | undefined, remote: string | undefined): string {
  if (local === undefined || remote === undefined) return local ?? remote ?? "";
  return mergeWords(base ?? "", local, remote);
}

/** For each row and column of a table its place in an earlier version, or -1. */
export function findTableLines(before: Rows, after: Rows): { rows: Int32Array; columns: Int32Array } {
  return { rows: matchLines(after, before), columns: matchLines(columnsOf(after), columnsOf(before)) };
}

/** Each side may have deleted the line that the other one left: then the first of these stays. */
function atLeastOne(lines: MergedLine[], isKept: (line: MergedLine) => boolean): MergedLine[] {
  const kept = lines.filter(isKept);
  return kept.length > 0
    ? kept
    : lines.filter((line) => (line.local ?? line.remote) !== undefined).slice(0, 1);
}

/** Merges the rows of a simple table cell by cell. A deleted row or column stays when the other side wrote in it. */
export function mergeTableRows(base: Rows | undefined, local: Rows, remote: Rows): Rows {
  if (!base) return local;
  const rows = mergeLines(base, local, remote);
  const columns = mergeLines(columnsOf(base), columnsOf(local), columnsOf(remote));
  const versions = { base, local, remote };
  const cellOf = (version: keyof MergedLine, row: MergedLine, column: MergedLine) => {
    const [at, inRow] = [row[version], column[version]];
    return at === undefined || inRow === undefined ? undefined : (versions[version][at]?.[inRow] ?? "");
  };
  const isKept = (line: MergedLine, cells: (version: keyof MergedLine) => (string | undefined)[]) => {
    if (line.base === undefined || (line.local !== undefined && line.remote !== undefined)) return true;
    if (line.local === undefined && line.remote === undefined) return false;
    const before = cells("base");
    const now = cells(line.local === undefined ? "remote" : "local");
    return now.some(
      (cell, index) => cell !== undefined && before[index] !== undefined && cell !== before[index],
    );
  };
  const keptRows = atLeastOne(rows, (row) =>
    isKept(row, (version) => columns.map((column) => cellOf(version, row, column))),
  );
  const keptColumns = atLeastOne(columns, (column) =>
    isKept(column, (version) => rows.map((row) => cellOf(version, row, column))),
  );
  const merged = keptRows.map((row) =>
    keptColumns.map((column) =>
      mergeCell(cellOf("base", row, column), cellOf("local", row, column), cellOf("remote", row, column)),
    ),
  );
  if (deepEqual(merged, local)) return local;
  return deepEqual(merged, remote) ? remote : merged;
}
