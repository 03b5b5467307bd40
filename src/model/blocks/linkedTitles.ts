import { type DatabaseEntry, type DatabaseIndex, databasesIn, idList, titleText } from "../databaseIndex.ts";
import { isSameList } from "../merge/mergeLists.ts";
import type { Block, DatabaseBlock, Row } from "../records.ts";
import { mapInnerLists } from "./blockWalk.ts";

type Target = DatabaseEntry | undefined;
const known = new WeakMap<readonly Block[], { targets: readonly Target[]; blocks: Block[] }>();

const linksOf = ({ columns }: DatabaseBlock) => columns.filter(({ type }) => type === "relation");

/** The titles of the rows of a database by their ids. One behind the notes password tells none. */
function titlesIn(target: Target): ReadonlyMap<string, string> {
  if (!target || target.isLocked) return new Map();
  return new Map(target.block.rows.map((row) => [row.id, titleText(target.block, row)]));
}

/**
 * The same blocks for whoever reads them as text: cells that link to rows hold the titles of these instead of their
 * ids. They are for reading only, and the very same list as long as no such title may have changed.
 */
export function withLinkedTitles(blocks: Block[], databases: DatabaseIndex): Block[] {
  const targetIds = databasesIn(blocks).flatMap((database) =>
    linksOf(database).map(({ relationDatabaseId = "" }) => relationDatabaseId),
  );
  if (targetIds.length === 0) return blocks;
  const targets = targetIds.map((id) => databases.get(id));
  const before = known.get(blocks);
  if (before && isSameList(before.targets, targets)) return before.blocks;

  const titles = new Map([...new Set(targetIds)].map((id) => [id, titlesIn(databases.get(id))]));
  const readable = (list: Block[]): Block[] =>
    list.map((block) => {
      const inner = mapInnerLists(block, readable);
      return inner.type === "database" ? withTitles(inner) : inner;
    });
  const withTitles = (database: DatabaseBlock): DatabaseBlock => {
    const links = linksOf(database);
    if (links.length === 0) return database;
    const cellsOf = ({ cells }: Row) =>
      links.map(({ id, relationDatabaseId = "" }) => {
        const found = idList(cells[id]).flatMap((rowId) => titles.get(relationDatabaseId)?.get(rowId) || []);
        return [id, found.join(", ")];
      });
    return {
      ...database,
      columns: database.columns.map((column) =>
        links.includes(column) ? { ...column, type: "text" } : column,
      ),
      rows: database.rows.map((row) => ({
        ...row,
        cells: { ...row.cells, ...Object.fromEntries(cellsOf(row)) },
      })),
    };
  };
  const result = readable(blocks);
  known.set(blocks, { targets, blocks: result });
  return result;
}
