import { changedPageIds } from "../pageMap.ts";
import type { DatabaseBlock, Page, Row, Workspace } from "../records.ts";
import { isWithheld, visibleWorkspace } from "../visibleWorkspace.ts";
import { bagOf, type ScanBag } from "./scanText.ts";

const isSameList = <Item>(
  a: readonly Item[],
  b: readonly Item[],
  isSame: (a: Item, b: Item) => boolean,
): boolean => a === b || (a.length === b.length && a.every((item, index) => isSame(item, b[index] as Item)));

const isSameText = (a: unknown, b: unknown): boolean => a === b || JSON.stringify(a) === JSON.stringify(b);

const isSameBag = (a: ScanBag, b: ScanBag): boolean =>
  a === b ||
  (isSameText(a.mentions, b.mentions) &&
    isSameText(a.linkedPages, b.linkedPages) &&
    isSameList(a.databases, b.databases, isSameDatabase));

function isSameDatabase(a: DatabaseBlock, b: DatabaseBlock): boolean {
  if (a === b) return true;
  const traits = ({ id, title, columns }: DatabaseBlock) => [
    ...[id, title, columns[0]?.id],
    ...columns
      .filter(({ type }) => type === "relation")
      .map((column) => [column.id, column.relationDatabaseId]),
  ];
  if (!isSameText(traits(a), traits(b))) return false;
  const shown = b.columns.filter(({ type }, index) => index === 0 || type === "relation");
  const isSameRow = (one: Row, other: Row) =>
    one === other ||
    (one.id === other.id &&
      one.icon === other.icon &&
      shown.every(({ id }) => isSameText(one.cells[id], other.cells[id])) &&
      isSameBag(bagOf(one), bagOf(other)));
  return isSameList(a.rows, b.rows, isSameRow);
}

const fields = ["title", "icon", "parentId", "dailyDate"] satisfies (keyof Page)[];

/**
 * Whether the graphs of two workspaces differ in nothing but times: then none has to be made anew. Of the pages that
 * changed only what they mention is compared, so this may be asked while somebody writes.
 */
export function givesSameGraph(before: Workspace, after: Workspace): boolean {
  const [old, now] = [visibleWorkspace(before, false).pages, visibleWorkspace(after, false).pages];
  return changedPageIds(old, now).every((id) => {
    const [a, b] = [old[id], now[id]];
    if (!a || !b || isWithheld(a) !== isWithheld(b)) return false;
    return fields.every((field) => a[field] === b[field]) && isSameBag(bagOf(a), bagOf(b));
  });
}
