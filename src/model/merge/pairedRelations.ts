import { updateDatabaseBlock } from "../blocks/databases.ts";
import { databasesIn, idList, pageOfDatabase } from "../databaseIndex.ts";
import { mapShared } from "../mapShared.ts";
import { copyPageMap, type PageMap } from "../pageMap.ts";
import { withoutPair } from "../properties/withoutPair.ts";
import type { Column, DatabaseBlock, Page, Row } from "../records.ts";
import { hasOneLink } from "./limitedLinks.ts";
import { finderIn, isSameList } from "./mergeLists.ts";

type MaybePage = Page | null | undefined;

/** A relation whose other side may lack links, or have too many. */
interface Relation {
  databaseId: string;
  propertyId: string;
  /** Only these rows of the other side. */
  rowIds?: ReadonlySet<string>;
  /** Only what these rows link to, or no longer do: of two links that they chose at once they kept one. */
  from?: ReadonlySet<string>;
  /** The other side has no link too few. */
  isComplete?: boolean;
  /** These rows link to others that have one link as well, and may have settled on another row before. */
  asks?: ReadonlySet<string>;
}

const findDatabase = (page: MaybePage, id = "") =>
  databasesIn(page?.blocks ?? []).find((block) => block.id === id);

/** The property that shows the same links from the other side: links among the rows of one database are their own. */
const pairIdOf = ({ id, type, relationDatabaseId, relationPairColumnId }: Column, databaseId: string) =>
  relationPairColumnId ?? (type === "relation" && relationDatabaseId === databaseId ? id : undefined);

/** Rows that one side deleted and the other changed: they are back as that one left them. */
function returnedRows({ rows }: DatabaseBlock, sides: (DatabaseBlock | undefined)[]): ReadonlySet<string> {
  const [before, ...after] = sides.map((side) => side?.rows ?? []);
  const isWhole = (side: Row[]) =>
    side.length === rows.length && rows.every(({ id }, at) => side[at]?.id === id);
  if (after.every(isWhole)) return new Set();
  const idsOf = (side: Row[] = []) => new Set(side.map(({ id }) => id));
  const [old, others] = [idsOf(before), after.map(idsOf)];
  return new Set(rows.flatMap(({ id }) => (old.has(id) && others.some((side) => !side.has(id)) ? id : [])));
}

/** Rows that are not where a property is. */
function rowsWithout({ rows }: DatabaseBlock, propertyId: string, sides: (DatabaseBlock | undefined)[]) {
  const makers = sides.filter((side) => side?.columns.some(({ id }) => id === propertyId));
  const seen = new Set(makers.flatMap((side) => side?.rows.map(({ id }) => id)));
  return new Set(rows.flatMap(({ id }) => (seen.has(id) ? [] : id)));
}

/** Rows that link elsewhere on one side than on the other, and of these those in which both sides changed that. */
function rowsChosen({ rows }: DatabaseBlock, propertyId: string, sides: (DatabaseBlock | undefined)[]) {
  const finders = sides.map((side) => finderIn(side?.rows ?? []));
  const [byOne, byBoth] = [new Set<string>(), new Set<string>()];
  for (const { id } of rows) {
    const [before, here, there] = finders.map((find) => find(id));
    if (here === there) continue;
    const linksIn = (row: Row | undefined) => idList(row?.cells[propertyId]);
    const [old, own, other] = [linksIn(before), linksIn(here), linksIn(there)];
    if (!isSameList(own, other)) byOne.add(id);
    if (!isSameList(own, old) && !isSameList(other, old)) byBoth.add(id);
  }
  return { byOne, byBoth };
}

/**
 * The two sides of a relation stand on pages that are merged one by one. Where one side made a relation two-way while
 * the other linked rows with it, or deleted a row that the other kept, one of the properties would lack links that the
 * other has; where both chose another link for a row that has one at most, it would have too many. And a relation may
 * lose its other side. This is to be told of every page that both sides changed, and asked once all pages are merged.
 */
export class PairedRelations {
  readonly #relations: Relation[] = [];
  /** Relations that may have lost their other side. */
  readonly #pairs: Pick<Relation, "databaseId" | "propertyId">[] = [];

  note(base: MaybePage, local: MaybePage, remote: MaybePage, merged: MaybePage): void {
    if (!base || !merged || local === base || remote === base) return;
    for (const database of databasesIn(merged.blocks)) {
      const { id: databaseId } = database;
      const relations = database.columns.filter((column) => pairIdOf(column, databaseId));
      const sides = [base, local, remote].map((page) => findDatabase(page, databaseId));
      this.#notePairs(databaseId, [database, ...sides]);
      if (relations.length === 0) continue;
      const rowIds = returnedRows(database, sides);
      for (const column of relations) {
        const { id: propertyId, relationPairColumnId: pair, relationDatabaseId = "" } = column;
        const before = sides[0]?.columns.find(({ id }) => id === propertyId);
        if (pair && before && before.relationPairColumnId !== pair)
          this.#relations.push({ databaseId, propertyId });
        if (hasOneLink(column)) {
          const { byOne, byBoth } = rowsChosen(database, propertyId, sides);
          if (byBoth.size > 0) this.#relations.push({ databaseId, propertyId, from: byBoth });
          if (byOne.size > 0) this.#relations.push({ databaseId, propertyId, asks: byOne });
        }
        // Whoever made this property did not see the rows that the other side added or brought back.
        const unseen = before ? rowIds : rowsWithout(database, propertyId, sides);
        if (unseen.size > 0)
          this.#relations.push({
            databaseId: relationDatabaseId,
            propertyId: pair ?? propertyId,
            rowIds: unseen,
          });
      }
    }
  }

  /** Both ends of the two-way relations that not every version of a database has. */
  #notePairs(databaseId: string, versions: (DatabaseBlock | undefined)[]): void {
    for (const { id, relationDatabaseId, relationPairColumnId: pair } of versions.flatMap(
      (version) => version?.columns ?? [],
    )) {
      const hasPair = (column: Column) => column.id === id && column.relationPairColumnId === pair;
      if (!relationDatabaseId || !pair || versions.every((version) => version?.columns.some(hasPair)))
        continue;
      this.#pairs.push({ databaseId, propertyId: id }, { databaseId: relationDatabaseId, propertyId: pair });
    }
  }

  /** A relation whose other side is gone, or follows another by now, is one-way. */
  #leavePairs(pages: PageMap): PageMap {
    let next = pages;
    for (const { databaseId, propertyId } of this.#pairs.splice(0)) {
      const page = pageOfDatabase(next, databaseId);
      const own = findDatabase(page, databaseId);
      const property = own?.columns.find(({ id }) => id === propertyId);
      const { relationDatabaseId: relatedId = "", relationPairColumnId: pairId } = property ?? {};
      const related = findDatabase(pageOfDatabase(next, relatedId), relatedId);
      // A database that is nowhere may come back from the trash.
      if (!page || !own || !pairId || (relatedId && !related)) continue;
      const pair = related?.columns.find(({ id }) => id === pairId);
      const isPaired = pair?.type === "relation" && pair.relationDatabaseId === databaseId;
      if (isPaired && pair.relationPairColumnId === propertyId) continue;
      if (next === pages) next = copyPageMap(pages);
      const blocks = updateDatabaseBlock(page.blocks, databaseId, () => withoutPair(own, propertyId));
      next[page.id] = { ...page, blocks };
    }
    return next;
  }

  /** Brings the other sides in step. The same map when they are. */
  follow(pages: PageMap): PageMap {
    let next = this.#leavePairs(pages);
    const relations = this.#relations.splice(0);
    for (const relation of relations) {
      const { databaseId, propertyId } = relation;
      const own = findDatabase(pageOfDatabase(next, databaseId), databaseId);
      const property = own?.columns.find(({ id }) => id === propertyId);
      const page = pageOfDatabase(next, property?.relationDatabaseId ?? "");
      const related = findDatabase(page, property?.relationDatabaseId);
      const pair = related?.columns.find(({ id }) => property && id === pairIdOf(property, databaseId));
      if (!own || !property || !page || !related || !pair) continue;
      // The copy of a database names a pair that answers to the original.
      if (pair.relationDatabaseId !== databaseId || pairIdOf(pair, related.id) !== propertyId) continue;
      if (relation.asks) {
        const asked = own.rows.filter(({ id }) => relation.asks?.has(id));
        const wanted = new Set(asked.flatMap((row) => idList(row.cells[propertyId])));
        const taken = related.rows.filter(
          (row) => wanted.has(row.id) && idList(row.cells[pair.id]).length > 0,
        );
        const from = new Set(taken.map(({ id }) => id));
        if (hasOneLink(pair) && from.size > 0)
          relations.push({ databaseId: related.id, propertyId: pair.id, from, isComplete: true });
        continue;
      }
      const mirrored = mirrorLinks(own, property, related, pair, relation);
      if (mirrored === related) continue;
      if (relation.from && !relation.isComplete && hasOneLink(pair)) {
        // Rows that have one link, too, left others for it.
        const from = new Set(mirrored.rows.flatMap((row, at) => (row === related.rows[at] ? [] : row.id)));
        relations.push({ databaseId: related.id, propertyId: pair.id, from, isComplete: true });
      }
      if (next === pages) next = copyPageMap(pages);
      next[page.id] = { ...page, blocks: updateDatabaseBlock(page.blocks, related.id, () => mirrored) };
    }
    return next;
  }
}

/**
 * Lets the pair hold the links of the property, and of its own those to rows that are gone, or came back
 * themselves.
 */
function mirrorLinks(
  own: DatabaseBlock,
  property: Column,
  related: DatabaseBlock,
  pair: Column,
  { rowIds, from, isComplete }: Relation,
): DatabaseBlock {
  const links = new Map<string, string[]>();
  const speaking = from ? own.rows.filter(({ id }) => from.has(id)) : own.rows;
  for (const row of speaking) {
    for (const id of new Set(idList(row.cells[property.id])))
      links.set(id, [...(links.get(id) ?? []), row.id]);
  }
  const isBack = (id: string) => own.id === related.id && rowIds?.has(id);
  const answering = new Set(speaking.flatMap(({ id }) => (isBack(id) ? [] : id)));
  const rows = mapShared(related.rows, (row) => {
    if (rowIds && !rowIds.has(row.id)) return row;
    const [before, linked] = [idList(row.cells[pair.id]), links.get(row.id) ?? []];
    const kept = before.filter((id) => linked.includes(id) || !answering.has(id));
    const added = isComplete ? [] : linked.filter((id) => !kept.includes(id));
    const ids = from && added.length > 0 && hasOneLink(pair) ? added.slice(0, 1) : [...kept, ...added];
    return isSameList(ids, before) ? row : { ...row, cells: { ...row.cells, [pair.id]: ids } };
  });
  return rows === related.rows ? related : { ...related, rows };
}
