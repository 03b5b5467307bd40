import {
  type DatabaseIndex,
  hideLockedRows,
  indexDatabases,
  rowTitle,
} from "../../../model/databaseIndex.ts";
import { findPage } from "../../../model/pageMap.ts";
import { isFullWidth, isPasswordLocked } from "../../../model/pageRules.ts";
import type { Block, DatabaseBlock, Page, Row, Workspace } from "../../../model/records.ts";
import { tileName } from "../edit/pageTiles.ts";
import { collectPageParts } from "./pageParts.ts";
import type { PagePreview } from "./pagePreview.ts";
import { previewDatabase, showsChange } from "./previewDatabase.ts";
import { previewTiles } from "./previewTiles.ts";

type Texts = ReadonlyMap<string, string>;

function previewTexts(before: Texts, after: Texts): PagePreview["text"] {
  const only = (texts: Texts, others: Texts) =>
    [...texts].filter(([id]) => !others.has(id)).map(([, text]) => text);
  const changed = [...after].flatMap(([id, to]) => {
    const from = before.get(id);
    return from === undefined || from === to ? [] : [{ from, to }];
  });
  return { added: only(after, before), removed: only(before, after), changed };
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

const isEmpty = ({ isNew, widened, databases, dashboard, removedViews, text }: PagePreview) =>
  !isNew &&
  !widened &&
  [databases, dashboard, removedViews, text.added, text.removed, text.changed].every(
    (list) => list.length === 0,
  );

/** A page, or the page of a row, as its card begins. */
type Heading = Pick<PagePreview, "id" | "title" | "icon" | "isNew" | "parent" | "widened">;

/** What becomes of a page, and of the pages of the rows on it. */
function previewBlocks(
  heading: Heading,
  [before, after]: readonly [Block[] | undefined, Block[] | undefined],
  index: DatabaseIndex,
): PagePreview[] {
  const [was, now] = [collectPageParts(before ?? []), collectPageParts(after ?? [])];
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
    text: previewTexts(was.texts, now.texts),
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
      return previewBlocks(own, [old.blocks, row.blocks], index);
    }),
  );
  return [page, ...rows];
}

/**
 * What a change would do to each page, for whoever is asked to allow it. Pages behind the notes password are left out.
 * It goes by records: those that did not change are the same objects.
 */
export function previewChanges(before: Workspace, after: Workspace): PagePreview[] {
  const index = hideLockedRows(indexDatabases(after.pages));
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
    return previewBlocks(heading, [old?.blocks, page.blocks], index);
  };
  return Object.values(after.pages)
    .filter((page) => before.pages[page.id] !== page && !isPasswordLocked(after.pages, page))
    .flatMap(previewPage)
    .filter((preview) => !isEmpty(preview));
}
