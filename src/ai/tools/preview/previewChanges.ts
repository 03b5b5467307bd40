import {
  type DatabaseIndex,
  hideLockedRows,
  indexDatabases,
  rowTitle,
} from "../../../model/databaseIndex.ts";
import { findPage } from "../../../model/pageMap.ts";
import { isFullWidth, isPasswordLocked } from "../../../model/pageRules.ts";
import type { Block, DatabaseBlock, Page, Row, Workspace } from "../../../model/records.ts";
import { isTile, tileName } from "../edit/pageTiles.ts";
import { cutSnippet, walkBlocks } from "../toolRecords.ts";
import { cardText, changedBlock, movedBlocks, type Names, readableText } from "./changedRecords.ts";
import type { PagePreview } from "./pagePreview.ts";
import { previewDatabase, showsChange } from "./previewDatabase.ts";
import { previewTiles } from "./previewTiles.ts";

/** The blocks of a page by their ids. */
function partsOf(list: readonly Block[]) {
  const blocks = new Map<string, Block>();
  walkBlocks(list, (block) => blocks.set(block.id, block));
  const all = [...blocks.values()];
  const databases = new Map(
    all.flatMap((block) => (block.type === "database" ? [[block.id, block] as const] : [])),
  );
  const tiles = new Map(all.flatMap((block) => (isTile(block) ? [[block.id, block] as const] : [])));
  return { blocks, databases, tiles };
}
type Parts = ReturnType<typeof partsOf>;

/** What the ids in the settings of views stand for. */
const namesIn = (index: DatabaseIndex): Names =>
  new Map(
    [...index.values()].flatMap(({ block: { id, title, columns }, isLocked }) => {
      const properties = columns.map((column) => [column.id, column.name] as const);
      return isLocked ? [] : [[id, title] as const, ...properties];
    }),
  );

function previewTexts(was: Parts, now: Parts, names: Names): PagePreview["text"] {
  // Databases and tiles have lines of their own on the card.
  const only = (parts: Parts, others: Parts) =>
    [...parts.blocks.values()].filter(
      (block) => !others.blocks.has(block.id) && block.type !== "database" && !isTile(block),
    );
  return {
    added: only(now, was).flatMap((block) => readableText(block) || []),
    removed: only(was, now).flatMap((block) => cardText(block, names) || []),
    changed: [...now.blocks].flatMap(([id, block]) => {
      const old = was.blocks.get(id);
      return old && old !== block ? changedBlock(old, block, names) : [];
    }),
  };
}

/** The rows that were there before, and on whose pages something else is written now. */
function rewrittenRows(before: DatabaseBlock | undefined, { rows }: DatabaseBlock): { old: Row; row: Row }[] {
  if (!before) return [];
  const known = new Map(before.rows.map((row) => [row.id, row]));
  return rows.flatMap((row) => {
    const old = known.get(row.id);
    return old && old.blocks !== row.blocks && !row.passwordLocked ? [{ old, row }] : [];
  });
}

const isEmpty = ({ isNew, widened, databases, dashboard, removedViews, text, moved }: PagePreview) =>
  !isNew &&
  !widened &&
  [databases, dashboard, removedViews, moved, text.added, text.removed, text.changed].every(
    (list) => list.length === 0,
  );

/** A page, or the page of a row, as its card begins. */
type Heading = Pick<PagePreview, "id" | "title" | "icon" | "isNew" | "parent" | "widened">;

/** What becomes of a page, and of the pages of the rows on it. */
function previewBlocks(
  heading: Heading,
  [before, after]: readonly [Block[] | undefined, Block[] | undefined],
  index: DatabaseIndex,
  names: Names,
): PagePreview[] {
  const [was, now] = [partsOf(before ?? []), partsOf(after ?? [])];
  const changed = [...now.databases.values()].filter(
    (database) => was.databases.get(database.id) !== database,
  );
  const page: PagePreview = {
    ...heading,
    databases: changed
      .map((database) => previewDatabase(was.databases.get(database.id), database, index))
      .filter(showsChange),
    dashboard: previewTiles(after ?? [], was.tiles),
    removedViews: [...was.tiles.values()].filter(({ id }) => !now.tiles.has(id)).map(tileName),
    text: previewTexts(was, now, names),
    moved: movedBlocks(before ?? [], after ?? []).flatMap(
      (block) => cutSnippet(cardText(block, names)) || [],
    ),
  };
  const rows = changed.flatMap((database) =>
    rewrittenRows(was.databases.get(database.id), database).flatMap(({ old, row }) => {
      const title = rowTitle(database, row);
      const own = {
        id: row.id,
        title,
        icon: row.icon ?? "",
        isNew: false,
        parent: heading.title,
        widened: false,
      };
      return previewBlocks(own, [old.blocks, row.blocks], index, names);
    }),
  );
  return [page, ...rows];
}

/**
 * What a change would do to each page, for whoever is asked to allow it. Pages behind the notes password are left out.
 * It goes by records: those that did not change are the same objects.
 */
export function previewChanges(
  before: Workspace,
  after: Workspace,
  choices: Names = new Map(),
): PagePreview[] {
  const index = hideLockedRows(indexDatabases(after.pages));
  const names = new Map([...choices, ...namesIn(index)]);
  const previewPage = (page: Page): PagePreview[] => {
    const old = before.pages[page.id];
    const parent = old ? undefined : findPage(after.pages, page.parentId ?? "");
    const heading = {
      id: page.id,
      title: page.title || "Untitled",
      icon: page.icon,
      isNew: !old,
      ...(parent && { parent: parent.title || "Untitled" }),
      widened: old !== undefined && isFullWidth(page) && !isFullWidth(old),
    };
    return previewBlocks(heading, [old?.blocks, page.blocks], index, names);
  };
  return Object.values(after.pages)
    .filter((page) => before.pages[page.id] !== page && !isPasswordLocked(after.pages, page))
    .flatMap(previewPage)
    .filter((preview) => !isEmpty(preview));
}
