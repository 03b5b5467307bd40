import { updateDatabaseBlock } from "../blocks/databases.ts";
import { withEntries } from "../changedEntries.ts";
import { databasesIn, idList, pageOfDatabase } from "../databaseIndex.ts";
import { mapShared } from "../mapShared.ts";
import type { PageMap } from "../pageMap.ts";
import { withoutPair } from "../properties/withoutPair.ts";
import type { Column, DatabaseBlock, Page, Row } from "../records.ts";
import { hasOneLink } from "./limitedLinks.ts";
import { finderIn, isSameList } from "./mergeLists.ts";

type MaybePage = Page | null | undefined;
type MaybeDatabase = DatabaseBlock | undefined;

/** A relation, by the database in which it stands. */
interface Place {
  databaseId: string;
  propertyId: string;
}

/** A relation and the property that shows the same links from the other side. */
interface Pair {
  own: DatabaseBlock;
  property: Column;
  related: DatabaseBlock;
  mirror: Column;
}

const findDatabase = (page: MaybePage, id = "") =>
  databasesIn(page?.blocks ?? []).find((block) => block.id === id);
const databaseIn = (pages: PageMap, id = "") => findDatabase(pageOfDatabase(pages, id), id);
const columnIn = (database: MaybeDatabase, id = "") => database?.columns.find((column) => column.id === id);

/** Links among the rows of one database are their own other side. */
function pairIdOf({ id, type, relationDatabaseId, relationPairColumnId }: Column, databaseId: string) {
  if (type !== "relation") return undefined;
  return relationPairColumnId ?? (relationDatabaseId === databaseId ? id : undefined);
}

function findPair(pages: PageMap, { databaseId, propertyId }: Place): Pair | undefined {
  const own = databaseIn(pages, databaseId);
  const property = columnIn(own, propertyId);
  const related = databaseIn(pages, property?.relationDatabaseId);
  const mirror = property && columnIn(related, pairIdOf(property, databaseId));
  if (!own || !related || !mirror) return undefined;
  // The copy of a database names a pair that answers to the original.
  const answers = mirror.relationDatabaseId === databaseId && pairIdOf(mirror, related.id) === propertyId;
  return answers ? { own, property, related, mirror } : undefined;
}

const keyOf = ({ databaseId, propertyId }: Place) => `${databaseId} ${propertyId}`;

function withDatabase(pages: PageMap, next: DatabaseBlock): PageMap {
  const page = pageOfDatabase(pages, next.id);
  if (!page || findDatabase(page, next.id) === next) return pages;
  const blocks = updateDatabaseBlock(page.blocks, next.id, () => next);
  return withEntries(pages, new Map([[page.id, { ...page, blocks }]]));
}

/** Changes a database on either side of a relation that goes both ways. */
function changePair(pages: PageMap, place: Place, change: (pair: Pair) => DatabaseBlock): PageMap {
  const pair = findPair(pages, place);
  return pair ? withDatabase(pages, change(pair)) : pages;
}

/** Rows that one side deleted and the other changed: they are back as that one left them. */
function returnedRows({ rows }: DatabaseBlock, sides: MaybeDatabase[]): ReadonlySet<string> {
  const [before, ...after] = sides.map((side) => side?.rows ?? []);
  const isWhole = (side: Row[]) =>
    side.length === rows.length && rows.every(({ id }, at) => side[at]?.id === id);
  if (after.every(isWhole)) return new Set();
  const idsOf = (side: Row[] = []) => new Set(side.map(({ id }) => id));
  const [old, others] = [idsOf(before), after.map(idsOf)];
  return new Set(rows.flatMap(({ id }) => (old.has(id) && others.some((side) => !side.has(id)) ? id : [])));
}

/** Rows that are not where a property is. */
function rowsWithout({ rows }: DatabaseBlock, propertyId: string, sides: MaybeDatabase[]) {
  const makers = sides.filter((side) => columnIn(side, propertyId));
  const seen = new Set(makers.flatMap((side) => side?.rows.map(({ id }) => id)));
  return new Set(rows.flatMap(({ id }) => (seen.has(id) ? [] : id)));
}

/** Rows that link elsewhere on one side than on the other. */
function rowsLinkedAnew({ rows }: DatabaseBlock, id: string, [, here, there]: MaybeDatabase[]): string[] {
  const [own, other] = [here, there].map((side) => finderIn(side?.rows ?? []));
  return rows.flatMap((row) => {
    const [mine, theirs] = [own?.(row.id), other?.(row.id)];
    const isSame = mine === theirs || isSameList(idList(mine?.cells[id]), idList(theirs?.cells[id]));
    return isSame ? [] : row.id;
  });
}

/** Both ends of the two-way relations that not every version of a database has. */
function changedPairs(databaseId: string, versions: MaybeDatabase[]): Place[] {
  const columns = versions.flatMap((version) => version?.columns ?? []);
  return columns.flatMap(({ id, relationDatabaseId, relationPairColumnId: pair }) => {
    const isEverywhere = versions.every((version) => columnIn(version, id)?.relationPairColumnId === pair);
    if (!relationDatabaseId || !pair || isEverywhere) return [];
    return [
      { databaseId, propertyId: id },
      { databaseId: relationDatabaseId, propertyId: pair },
    ];
  });
}

/**
 * The two sides of a relation stand on pages that are merged one by one, each without a look at the other. This is to be
 * told of every page that both sides changed, and asked once all pages are merged.
 */
export class PairedRelations {
  /** Relations that may have lost their other side. */
  readonly #changed: Place[] = [];
  /** Relations with links that rows of the other side, or only some of them, do not know yet. */
  readonly #unseen: (Place & { rowIds?: ReadonlySet<string> })[] = [];
  /**
   * Relations of rows that have one link at most, of which each side may have chosen another. The rest of such a choice
   * may still be on its way from another device: they are looked at again whenever something came to them.
   */
  readonly #limited = new Map<string, Place & Partial<Pair> & { chosen: ReadonlySet<string> }>();

  note(base: MaybePage, local: MaybePage, remote: MaybePage, merged: MaybePage): void {
    if (!base || !merged || local === base || remote === base) return;
    for (const database of databasesIn(merged.blocks)) {
      const { id: databaseId } = database;
      const sides = [base, local, remote].map((page) => findDatabase(page, databaseId));
      this.#changed.push(...changedPairs(databaseId, [database, ...sides]));
      const relations = database.columns.filter((column) => pairIdOf(column, databaseId));
      const returned = relations.length > 0 ? returnedRows(database, sides) : new Set<string>();
      for (const column of relations) {
        const { id: propertyId, relationPairColumnId: pair, relationDatabaseId = "" } = column;
        const before = columnIn(sides[0], propertyId);
        if (pair && before && before.relationPairColumnId !== pair)
          this.#unseen.push({ databaseId, propertyId });
        // Whoever made this property did not see the rows that the other side added or brought back.
        const rowIds = before ? returned : rowsWithout(database, propertyId, sides);
        if (rowIds.size > 0)
          this.#unseen.push({ databaseId: relationDatabaseId, propertyId: pair ?? propertyId, rowIds });
        const anew = hasOneLink(column) ? rowsLinkedAnew(database, propertyId, sides) : [];
        if (anew.length === 0) continue;
        const key = keyOf({ databaseId, propertyId });
        const chosen = new Set([...(this.#limited.get(key)?.chosen ?? []), ...anew]);
        this.#limited.set(key, { databaseId, propertyId, chosen });
      }
    }
  }

  /** Brings the other sides in step. The same map when they are. */
  follow(pages: PageMap): PageMap {
    const left = this.#changed.splice(0).reduce(leavePair, pages);
    const seen = this.#unseen
      .splice(0)
      .reduce(
        (now, { rowIds, ...place }) => changePair(now, place, (pair) => mirrorLinks(pair, rowIds)),
        left,
      );
    let next = seen;
    for (const [key, place] of this.#limited) {
      const pair = findPair(next, place);
      if (!pair || (pair.own === place.own && pair.related === place.related)) continue;
      const isOwnSide = pair.mirror === pair.property;
      next = isOwnSide ? withDatabase(next, withoutHalfLinks(pair, place.chosen)) : keepOneLink(next, place);
      this.#limited.set(key, { ...place, ...findPair(next, place) });
    }
    return next;
  }
}

/** A relation whose other side is gone, or follows another by now, is one-way. */
function leavePair(pages: PageMap, place: Place): PageMap {
  const own = databaseIn(pages, place.databaseId);
  const { relationPairColumnId: pairId, relationDatabaseId } = columnIn(own, place.propertyId) ?? {};
  // A database that is nowhere may come back from the trash.
  const isThere = !relationDatabaseId || databaseIn(pages, relationDatabaseId);
  if (!own || !pairId || !isThere || findPair(pages, place)) return pages;
  return withDatabase(pages, withoutPair(own, place.propertyId));
}

/**
 * Among the rows of one database that are their own other side: of those that were linked anew, each keeps its link where
 * the other row has it, too. All others stay, as one-way links do whose other side was deleted.
 */
function withoutHalfLinks({ own, property }: Pair, chosen: ReadonlySet<string>): DatabaseBlock {
  const find = finderIn(own.rows);
  const rows = mapShared(own.rows, (row) => {
    if (!chosen.has(row.id)) return row;
    const links = idList(row.cells[property.id]);
    const ids = links.filter(
      (id) => !chosen.has(id) || idList(find(id)?.cells[property.id]).includes(row.id),
    );
    return isSameList(ids, links) ? row : { ...row, cells: { ...row.cells, [property.id]: ids } };
  });
  return rows === own.rows ? own : { ...own, rows };
}

/** Where rows have one link at most, the other side shows what they chose. */
function keepOneLink(pages: PageMap, place: Place & { chosen: ReadonlySet<string> }): PageMap {
  const { related, mirror } = findPair(pages, place) ?? {};
  if (!related || !mirror) return pages;
  const other = { databaseId: related.id, propertyId: mirror.id };
  // If that holds for both sides, all devices begin at the same one.
  const first = hasOneLink(mirror) && keyOf(other) < keyOf(place) ? other : place;
  return changePair(changePair(pages, first, withoutRivals), first, (pair) =>
    mirrorLinks(pair, undefined, hasOneLink(mirror) ? undefined : place.chosen),
  );
}

/** Where both sides have one link at most, what two rows say of each other stays, and of the rest what leaves them one. */
function withoutRivals({ own, property, related, mirror }: Pair): DatabaseBlock {
  if (!hasOneLink(mirror)) return own;
  const find = finderIn(related.rows);
  const linksOf = (row: Row) => idList(row.cells[property.id]);
  const isMutual = (row: Row, id: string) => idList(find(id)?.cells[mirror.id]).includes(row.id);
  const taken = new Set<string>();
  for (const row of own.rows) for (const id of linksOf(row)) if (isMutual(row, id)) taken.add(row.id).add(id);
  const rows = mapShared(own.rows, (row) => {
    const ids = linksOf(row).filter((id) => {
      if (isMutual(row, id)) return true;
      const isFree = !taken.has(row.id) && !taken.has(id);
      if (isFree) taken.add(row.id).add(id);
      return isFree;
    });
    return isSameList(ids, linksOf(row)) ? row : { ...row, cells: { ...row.cells, [property.id]: ids } };
  });
  return rows === own.rows ? own : { ...own, rows };
}

/**
 * The other side with the links of the property, and of its own those to rows that are gone, or came back themselves.
 * Only the rows with these ids, if there are any.
 */
function mirrorLinks(
  { own, property, related, mirror }: Pair,
  rowIds?: ReadonlySet<string>,
  chosen?: ReadonlySet<string>,
): DatabaseBlock {
  const links = new Map<string, string[]>();
  for (const row of own.rows) {
    for (const id of idList(row.cells[property.id])) {
      const known = links.get(id);
      if (known) known.push(row.id);
      else links.set(id, [row.id]);
    }
  }
  const isBack = (id: string) => own.id === related.id && rowIds?.has(id);
  const answering = new Set(
    own.rows.flatMap(({ id }) => (isBack(id) || chosen?.has(id) === false ? [] : id)),
  );
  const rows = mapShared(related.rows, (row) => {
    if (rowIds && !rowIds.has(row.id)) return row;
    const [before, linked] = [idList(row.cells[mirror.id]), links.get(row.id) ?? []];
    if (isSameList(before, linked)) return row;
    const wanted = new Set(linked);
    const kept = before.filter((id) => wanted.has(id) || !answering.has(id));
    const ids = [...new Set([...kept, ...linked])];
    return isSameList(ids, before) ? row : { ...row, cells: { ...row.cells, [mirror.id]: ids } };
  });
  return rows === related.rows ? related : { ...related, rows };
}
