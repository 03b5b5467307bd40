import fc from "fast-check";
import { expect, test } from "vitest";
import { mergeTableRows } from "./mergeTable.ts";

/** Tables as "a,b/c,d": cells between commas, rows between slashes. */
const read = (text: string) => text.split("/").map((row) => row.split(","));
const show = (rows: string[][]) => rows.map((row) => row.join(",")).join("/");

test.each([
  ["a,b/c,d", "a1,b/c,d", "a,b/c,d2", "a1,b/c,d2"],
  ["a b", "a b c", "z a b", "z a b c"],
  // Rows and columns that were added stay, those of both sides.
  ["h/a", "h/a/x", "h/a/y", "h/a/x/y"],
  ["h/a", "h/a/", "h/a/", "h/a//"],
  ["a,b/c,d", "a,b,x/c,d,y", "a,b/c,d/e,f", "a,b,x/c,d,y/e,f,"],
  // A deletion wins only over what the other side left alone.
  ["h/a/b/c", "h/b/c", "h/a/b/c2", "h/b/c2"],
  ["h/a/b", "h/b", "h/a2/b", "h/a2/b"],
  ["a,b,c/d,e,f", "a,c/d,f", "a,b,c2/d,e,f", "a,c2/d,f"],
  // A table keeps a row and a column, whatever each side deleted.
  ["a/b", "a", "b", "a"],
  ["a/b", "b", "a", "a"],
  ["a,b/c,d", "a/c", "b/d", "a/c"],
  // Of equal rows those that shift least, and changed ones by their place.
  ["h///", "h//", "h///x", "h///x"],
  ["h/a/b", "h/new/a/b", "h/a/b2", "h/new/a/b2"],
  ["h/a/b/c", "h/a2/c", "h/a/b/c2", "h/a2/c2"],
])("%s: here %s, there %s → %s", (base, local, remote, merged) => {
  expect(show(mergeTableRows(read(base), read(local), read(remote)))).toBe(merged);
  expect(show(mergeTableRows(read(base), read(merged), read(remote)))).toBe(merged);
});

test("whatever two people write into a table stands there once", () => {
  const step = fc.record({ at: fc.nat(30), what: fc.constantFrom("write", "write", "row", "column") });
  const base = read("h,i,j/a,b,c/,,/d,,");
  const edit = (steps: { at: number; what: string }[], side: string) =>
    steps.reduce((rows, { at, what }, number) => {
      const [row, column] = [at % rows.length, at % (rows[0]?.length ?? 1)];
      if (what === "row") return rows.concat([rows[0]?.map(() => "") ?? []]);
      if (what === "column") return rows.map((cells) => [...cells, ""]);
      const cells = rows[row] ?? [];
      return rows.with(row, cells.with(column, `${cells[column]} ${side}${number}`.trim()));
    }, base);
  const words = (rows: string[][]) => rows.flat().join(" ").split(" ").filter(Boolean).sort();
  fc.assert(
    fc.property(fc.array(step, { maxLength: 6 }), fc.array(step, { maxLength: 6 }), (here, there) => {
      const [local, remote] = [edit(here, "L"), edit(there, "R")];
      const merged = mergeTableRows(base, local, remote);
      expect(words(merged)).toEqual([...new Set([...words(local), ...words(remote)])].sort());
      expect(new Set(merged.map((row) => row.length)).size).toBe(1);
    }),
    { numRuns: Number(process.env.MERGE_RUNS ?? 500) },
  );
});
