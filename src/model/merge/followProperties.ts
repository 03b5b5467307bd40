import { isEmptyCell, updateDatabaseBlock } from "../blocks/databases.ts";
import { databasesIn } from "../databaseIndex.ts";
import { isReferenceType, isTagType } from "../kinds/propertyKinds.ts";
import { mapShared } from "../mapShared.ts";
import { followNames } from "../properties/followNames.ts";
import { freeName } from "../properties/freeName.ts";
import { changeTag, renameOption, tagSpeller } from "../properties/options.ts";
import { readAsTags } from "../properties/readAsTags.ts";
import type { CellValue, Column, DatabaseBlock, Page, Row } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { writtenCells } from "./deletedProperties.ts";
import { isSameList } from "./mergeLists.ts";

/** A database as both sides had it, as it is here, and as it is there. */
type Versions = readonly [base: DatabaseBlock, local: DatabaseBlock, remote: DatabaseBlock];

const inEach = (
  [base, local, remote]: Versions,
  change: (database: DatabaseBlock, at: 0 | 1 | 2) => DatabaseBlock,
): Versions => [change(base, 0), change(local, 1), change(remote, 2)];

const columnIn = ({ columns }: DatabaseBlock, id: string) => columns.find((column) => column.id === id);

const withColumn = (database: DatabaseBlock, next: Column): DatabaseBlock => ({
  ...database,
  columns: mapShared(database.columns, (column) => (column.id === next.id ? next : column)),
});

type Cells = ReadonlyMap<string, CellValue | undefined>;
const cellsById = (rows: readonly Row[], id: string): Cells =>
  new Map(rows.map((row) => [row.id, row.cells[id]]));

/** A database with other cells of one property, in rows and templates. */
function withCells(
  database: DatabaseBlock,
  id: string,
  change: (cell: CellValue | undefined, rowId: string) => CellValue | undefined,
): DatabaseBlock {
  const changeRows = (rows: Row[]) =>
    mapShared(rows, (row) => {
      const cell = change(row.cells[id], row.id);
      return cell === row.cells[id] ? row : { ...row, cells: { ...row.cells, [id]: cell } };
    });
  const { rows, templates } = database;
  return { ...database, rows: changeRows(rows), ...(templates && { templates: changeRows(templates) }) };
}

const allRows = ({ rows, templates = [] }: DatabaseBlock) => [...rows, ...templates];

/**
 * One side changed the type of a property: what the other wrote into it takes the form of the new one. Where that cannot
 * hold it, it stands in a property of its own, but for a step of undo.
 */
function followType(versions: Versions, id: string, isStep = false): Versions {
  const [base, local, remote] = versions;
  const [was, here, there] = versions.map((version) => columnIn(version, id)) as [Column, Column, Column];
  if (here.type === there.type) return versions;
  const isHere = here.type !== was.type;
  const [side, column] = isHere ? [local, here] : [remote, there];
  const { type } = column;
  const [old, now] = [base, side].map((version) => cellsById(allRows(version), id)) as [Cells, Cells];
  // How a text was read as a number or a date depends on the device that did it: nobody does it again.
  const wasRead = type === "number" || type === "date";
  const follow = (database: DatabaseBlock, known?: DatabaseBlock): DatabaseBlock => {
    const own = columnIn(database, id) as Column;
    const { options, optionColors } = isTagType(was.type) ? own : column;
    const retyped = { ...own, type, ...(options && { options }), ...(optionColors && { optionColors }) };
    if (isReferenceType(own.type) || isReferenceType(type)) {
      const whole = isStep ? database : keepApart(database, own, base, side);
      // Who could not hold what both had did not empty it where it stands by now.
      const cells = known && cellsById(allRows(known), id);
      const empty = isReferenceType(type) ? [] : "";
      return withCells(withColumn(whole, retyped), id, (_cell, rowId) =>
        cells?.has(rowId) ? cells.get(rowId) : empty,
      );
    }
    const isOld = (cell: CellValue | undefined, rowId: string) =>
      old.has(rowId) && deepEqual(cell, old.get(rowId));
    const changed = database.rows.flatMap((row) => (isOld(row.cells[id], row.id) ? [] : row.cells[id]));
    const { next, changeCell } = isTagType(type)
      ? readAsTags(retyped, changed)
      : { next: retyped, changeCell: (cell: CellValue | undefined) => cell };
    return withCells(withColumn(database, next), id, (cell, rowId) =>
      wasRead && now.has(rowId) && isOld(cell, rowId) ? now.get(rowId) : changeCell(cell),
    );
  };
  const before = follow(base);
  return isHere ? [before, local, follow(remote, before)] : [before, follow(local, before), remote];
}

/** Puts what was written into a property into one beside it. All devices call that alike, so that it is there once. */
function keepApart(database: DatabaseBlock, own: Column, base: DatabaseBlock, side: DatabaseBlock) {
  const written = writtenCells(own, base, database);
  if (written.size === 0) return database;
  let id = `${own.id}-${own.type}`;
  while (columnIn(base, id) || columnIn(database, id)) id += "-";
  const place = database.columns.indexOf(own) + 1;
  const columns = database.columns.toSpliced(place, 0, columnIn(side, id) ?? { ...own, id });
  return withCells({ ...database, columns }, id, (_cell, rowId) => written.get(rowId));
}

/** What the options of one version are called in another; those that were removed there are missing. */
function optionNames(was: Column, now: Column): ReadonlyMap<string, string> {
  const [before, after] = [new Set(was.options), new Set(now.options ?? was.options)];
  const isNew = (name: string) => after.has(name) && !before.has(name);
  const names = new Map<string, string>();
  for (const [old, name] of Object.entries(now.renamedOptions ?? {})) if (isNew(name)) names.set(old, name);
  // Undo gives them back the names that they had.
  for (const [old, name] of Object.entries(was.renamedOptions ?? {}))
    if (isNew(old) && !names.has(name)) names.set(name, old);
  for (const name of after) names.set(name, name);
  return names;
}

const tagsOf = (cell: CellValue | undefined): string[] =>
  Array.isArray(cell) ? cell : isEmptyCell(cell) ? [] : [String(cell)];

/** One side renamed or removed options: the other, and what both had, follow in all cells. */
function followOptions(versions: Versions, id: string): Versions {
  const [was, ...sides] = versions.map((version) => columnIn(version, id) as Column) as [Column, ...Column[]];
  if (!isTagType(was.type)) return versions;
  const names = sides.map((side) => optionNames(was, side));
  const cells = versions.map((version) => cellsById(allRows(version), id));
  /** What one side removed, whatever the other called it, by its name there. */
  const gone = new Map<string, (string | undefined)[]>();
  const alike = (was.options ?? []).reduce((current, option) => {
    const own = [option, ...names.map((known) => known.get(option))];
    const name = own.find((one) => one !== undefined && one !== option) ?? option;
    if (own.includes(undefined)) gone.set(name, own);
    if (own.every((one) => one === undefined || one === name)) return current;
    return inEach(current, (database, at) => {
      const from = own[at];
      return from === undefined || from === name ? database : renameOption(database, id, from, name);
    });
  }, versions);
  if (gone.size === 0) return alike;
  // Whoever chose it just now keeps it. Older versions leave it in cells that they merge.
  const isRemoved = (tag: string, rowId: string, at: number) => {
    const own = gone.get(tag);
    const holds = (version: number) => tagsOf(cells[version]?.get(rowId)).includes(own?.[0] as string);
    return own?.[at] !== undefined && holds(0) && !holds(own.indexOf(undefined));
  };
  return inEach(alike, (database, at) =>
    withCells(database, id, (cell, rowId) =>
      tagsOf(cell).reduce((rest, tag) => (isRemoved(tag, rowId, at) ? changeTag(rest, tag) : rest), cell),
    ),
  );
}

/** Formulas find properties by their names: these are the same in all versions, and each has its own. */
function followAllNames(versions: Versions): Versions {
  const [base, local, remote] = versions;
  const names = new Map<string, string>();
  for (const { id, name } of [...local.columns, ...remote.columns]) {
    const [was, here, there] = versions.map((version) => columnIn(version, id)?.name);
    // What one side deleted may go.
    if (was !== undefined && (here === undefined || there === undefined)) continue;
    names.set(id, (here === was ? there : here) ?? name);
  }
  const isOld = ([id, name]: [string, string]) => columnIn(base, id)?.name === name;
  const sorted = [...names].sort((a, b) => Number(isOld(b)) - Number(isOld(a)) || (a[0] < b[0] ? -1 : 1));
  const taken: Column[] = [];
  for (const [id, wanted] of sorted) {
    const name = isOld([id, wanted]) ? wanted : freeName(taken, wanted);
    names.set(id, name);
    taken.push({ id, name, type: "text" });
  }
  return inEach(versions, (database) => {
    const columns = mapShared(database.columns, (column) => {
      const name = names.get(column.id) ?? column.name;
      return name === column.name ? column : { ...column, name };
    });
    return columns === database.columns
      ? database
      : { ...database, columns: followNames(database.columns, columns) };
  });
}

const shapeOf = ({ columns }: DatabaseBlock) =>
  columns.map(({ id, name, type, options }) => [id, name, type, options]);

/**
 * Renaming an option or a property, and changing its type, rewrites cells and formulas everywhere. Beside that nobody
 * could tell what people wrote there: here each side does what the other did to properties, before the two are merged.
 */
export function followProperties(...versions: Versions): Versions {
  const [base, local, remote] = versions;
  const shape = shapeOf(base);
  if ([local, remote].every((side) => side.columns === base.columns || deepEqual(shapeOf(side), shape)))
    return versions;
  const shared = base.columns.filter(({ id }) => columnIn(local, id) && columnIn(remote, id));
  const followed = shared.reduce((current, { id }) => followType(followOptions(current, id), id), versions);
  return followAllNames(followed);
}

/**
 * The same for a page at a step of undo, of types alone: the step turns one's own change of type back and leaves those of
 * others, whatever was written since.
 */
export function followTypes<Place extends Page>(...pages: [before: Place, after: Place, mine: Place]) {
  const [before] = pages;
  return databasesIn(before.blocks).reduce<readonly Place[]>((current, { id: databaseId }) => {
    const found = current.flatMap(
      ({ blocks }) => databasesIn(blocks).find(({ id }) => id === databaseId) ?? [],
    );
    const [was, here, there] = found;
    if (!was || !here || !there) return current;
    const shared = was.columns.filter(({ id }) => columnIn(here, id) && columnIn(there, id));
    const versions = shared.reduce<Versions>((all, { id }) => followType(all, id, true), [was, here, there]);
    if (isSameList(versions, found)) return current;
    return current.map((page, at) => {
      const blocks = updateDatabaseBlock(page.blocks, databaseId, () => versions[at] as DatabaseBlock);
      return { ...page, blocks };
    });
  }, pages) as typeof pages;
}

/** Options of which only the capitals differ are one, and one that was removed is back where somebody chose it. */
export function keepChosenOptions(merged: DatabaseBlock, sides: readonly DatabaseBlock[]): DatabaseBlock {
  return merged.columns.reduce((current, column) => {
    const { id, options = [] } = column;
    const others = sides.flatMap((side) => columnIn(side, id) ?? []);
    if (!isTagType(column.type) || others.every((other) => other.options === column.options)) return current;
    const lost = new Set(others.flatMap((other) => other.options ?? []));
    for (const option of options) lost.delete(option);
    const used = new Set(lost.size > 0 ? current.rows.flatMap((row) => tagsOf(row.cells[id])) : []);
    const first = new Map<string, string>();
    const kept = [...options, ...[...lost].filter((one) => used.has(one))].filter((option) => {
      const name = option.toLowerCase();
      const twin = first.get(name);
      if (twin === undefined) first.set(name, option);
      // Older versions let people have both.
      return !twin || others.some(({ options: own }) => own?.includes(twin) && own.includes(option));
    });
    if (isSameList(kept, options)) return current;
    const colors = new Map([...others, column].flatMap((one) => Object.entries(one.optionColors ?? {})));
    const optionColors = Object.fromEntries([...colors].filter(([option]) => kept.includes(option)));
    const next = { ...column, options: kept, optionColors };
    return withCells(withColumn(current, next), id, tagSpeller(next));
  }, merged);
}
