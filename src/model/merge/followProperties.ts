import { updateDatabaseBlock } from "../blocks/databases.ts";
import { databasesIn } from "../databaseIndex.ts";
import { isReferenceType, isTagType } from "../kinds/propertyKinds.ts";
import { mapShared } from "../mapShared.ts";
import { followNames } from "../properties/followNames.ts";
import { freeName } from "../properties/freeName.ts";
import { renameOption, tagSpeller } from "../properties/options.ts";
import { readAsTags } from "../properties/readAsTags.ts";
import type { CellValue, Column, DatabaseBlock, Page, Row } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { isWritten } from "./deletedProperties.ts";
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

const cellsById = (rows: readonly Row[] = [], id: string) =>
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
 * hold it the old type is back, but for a step of undo.
 */
function followType(versions: Versions, id: string, isStep = false): Versions {
  const [base, local, remote] = versions;
  const [was, here, there] = versions.map((version) => columnIn(version, id)) as [Column, Column, Column];
  if (here.type === there.type) return versions;
  const isHere = here.type !== was.type;
  const [side, other, column] = isHere ? [local, remote, here] : [remote, local, there];
  const { type } = column;
  const old = cellsById(allRows(base), id);
  const isEmptied = isReferenceType(was.type) || isReferenceType(type);
  if (isEmptied && !isStep && isWritten(was, base, other)) {
    // The new type cannot hold it: as with a deleted property, what was written stays.
    const kept = withCells(side, id, (_cell, rowId) => old.get(rowId));
    const { options, optionColors } = was;
    const before = { type: was.type, ...(options && { options }), ...(optionColors && { optionColors }) };
    const back = withColumn(kept, { ...column, ...before });
    return isHere ? [base, back, remote] : [base, local, back];
  }
  const now = cellsById(allRows(side), id);
  // How a text was read as a number or a date depends on the device that did it: nobody does it again.
  const wasRead = type === "number" || type === "date";
  const follow = (database: DatabaseBlock): DatabaseBlock => {
    const own = columnIn(database, id) as Column;
    const { options, optionColors } = isTagType(was.type) ? own : column;
    const retyped = { ...own, type, ...(options && { options }), ...(optionColors && { optionColors }) };
    const isOld = (cell: CellValue | undefined, rowId: string) =>
      old.has(rowId) && deepEqual(cell, old.get(rowId));
    const changed = database.rows.flatMap((row) =>
      isEmptied || isOld(row.cells[id], row.id) ? [] : row.cells[id],
    );
    const { next, changeCell } = isTagType(type)
      ? readAsTags(retyped, changed)
      : { next: retyped, changeCell: (cell: CellValue | undefined) => cell };
    return withCells(withColumn(database, next), id, (cell, rowId) => {
      if (isEmptied) return isReferenceType(type) ? [] : "";
      return wasRead && now.has(rowId) && isOld(cell, rowId) ? now.get(rowId) : changeCell(cell);
    });
  };
  return isHere ? [follow(base), local, follow(remote)] : [follow(base), follow(local), remote];
}

/**
 * What an option is called in another version; undefined where it was removed. The cells tell. Without any, a new
 * option that stands before an old one was renamed, since those that are added come last.
 */
function nameOfOption(
  option: string,
  base: DatabaseBlock,
  side: DatabaseBlock,
  id: string,
): string | undefined {
  const [was = [], now = []] = [base, side].map((version) => columnIn(version, id)?.options);
  if (now.includes(option)) return option;
  const added = now.filter((name) => !was.includes(name));
  if (added.length === 0) return undefined;
  const cells = cellsById(allRows(side), id);
  const votes = new Map<string | undefined, number>();
  for (const row of allRows(base)) {
    const before = tagsOf(row.cells[id]);
    const at = before.indexOf(option);
    if (at === -1 || !cells.has(row.id)) continue;
    const after = tagsOf(cells.get(row.id));
    const name = after[at];
    const isRemoved = after.length < before.length;
    if (isRemoved || (name !== undefined && added.includes(name))) {
      const vote = isRemoved ? undefined : name;
      votes.set(vote, (votes.get(vote) ?? 0) + 1);
    }
  }
  const [most] = [...votes].sort(([, a], [, b]) => b - a);
  if (most) return most[0];
  const following = now.indexOf(was[was.indexOf(option) + 1] ?? "");
  return added.find((name) => name === now[following - 1]);
}

const tagsOf = (cell: CellValue | undefined): string[] =>
  Array.isArray(cell) ? cell : typeof cell === "string" && cell ? [cell] : [];

/** One side renamed or removed options: the other, and what both had, follow in all cells. */
function followOptions(versions: Versions, id: string): Versions {
  const [base, local, remote] = versions;
  const columns = versions.map((version) => columnIn(version, id));
  if (!columns.every((column) => column && isTagType(column.type))) return versions;
  const [was = [], ...now] = columns.map((column) => column?.options ?? []);
  const kept = now.map((options) => new Set(options));
  const changed = was.filter((option) => !kept.every((options) => options.has(option)));
  if (changed.length === 0) return versions;
  const old = cellsById(allRows(base), id);
  return changed.reduce((current, option) => {
    const names = [option, ...[local, remote].map((side) => nameOfOption(option, base, side, id))];
    const [, here, there] = names;
    const renamed = here === option ? there : here;
    // What one side removed is gone, whatever the other called it.
    const name = names.includes(undefined) ? undefined : renamed;
    if (name === option) return current;
    return inEach(current, (database, at) => {
      const own = names[at];
      if (own === undefined || own === name) return database;
      if (name !== undefined) return renameOption(database, id, own, name);
      const known = own === option ? database : renameOption(database, id, own, option);
      // Whoever chose it just now keeps it.
      return withCells(known, id, (cell, rowId) => {
        if (!tagsOf(old.get(rowId)).includes(option)) return cell;
        if (Array.isArray(cell)) return cell.includes(option) ? cell.filter((tag) => tag !== option) : cell;
        return cell === option ? "" : cell;
      });
    });
  }, versions);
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
  const followed = shared.reduce((current, { id }) => followOptions(followType(current, id), id), versions);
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
