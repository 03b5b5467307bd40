import { hideLockedRows, indexDatabases } from "../../../model/databaseIndex.ts";
import { findPage } from "../../../model/pageMap.ts";
import { isFullWidth, isPasswordLocked } from "../../../model/pageRules.ts";
import type { DatabaseBlock, Page, Workspace } from "../../../model/records.ts";
import { tileName } from "../edit/pageTiles.ts";
import { collectPageParts } from "./pageParts.ts";
import type { PagePreview } from "./pagePreview.ts";
import { previewDatabase, showsChange } from "./previewDatabase.ts";
import { previewTiles } from "./previewTiles.ts";

const mostLines = 6;

type Texts = ReadonlyMap<string, string>;

function previewTexts(before: Texts, after: Texts): PagePreview["text"] {
  const only = (texts: Texts, others: Texts) =>
    [...texts].filter(([id]) => !others.has(id)).map(([, text]) => text);
  const changed = [...after].flatMap(([id, to]) => {
    const from = before.get(id);
    return from === undefined || from === to ? [] : [{ from, to }];
  });
  return {
    added: only(after, before).slice(0, mostLines),
    removed: only(before, after).slice(0, mostLines),
    changed: changed.slice(0, mostLines),
  };
}

/** What is written on the pages of rows that a change touches, together with the text of the page that holds them. */
function withRowTexts(
  texts: Texts,
  databases: Iterable<DatabaseBlock>,
  others: ReadonlyMap<string, DatabaseBlock>,
): Texts {
  const all = new Map(texts);
  for (const database of databases) {
    const other = others.get(database.id);
    if (!other || other === database) continue;
    const pages = new Map(other.rows.map(({ id, blocks }) => [id, blocks]));
    for (const { id, blocks = [], passwordLocked } of database.rows) {
      if (passwordLocked || !pages.has(id) || pages.get(id) === blocks) continue;
      for (const [blockId, text] of collectPageParts(blocks).texts) all.set(blockId, text);
    }
  }
  return all;
}

const isEmpty = ({ isNew, widened, databases, dashboard, removedViews, text }: PagePreview) =>
  !isNew &&
  !widened &&
  [databases, dashboard, removedViews, text.added, text.removed, text.changed].every(
    (list) => list.length === 0,
  );

/**
 * What a change would do to each page, for whoever is asked to allow it. Pages behind the notes password are left out.
 * It goes by records: those that did not change are the same objects.
 */
export function previewChanges(before: Workspace, after: Workspace): PagePreview[] {
  const databases = hideLockedRows(indexDatabases(after.pages));
  const previewPage = (page: Page): PagePreview => {
    const old = before.pages[page.id];
    const parent = old ? undefined : findPage(after.pages, page.parentId ?? "");
    const [was, now] = [collectPageParts(old?.blocks ?? []), collectPageParts(page.blocks)];
    const oldTexts = withRowTexts(was.texts, was.databases.values(), now.databases);
    const texts = withRowTexts(now.texts, now.databases.values(), was.databases);
    return {
      id: page.id,
      title: page.title || "Untitled",
      icon: page.icon,
      isNew: !old,
      ...(parent && { parent: parent.title || "Untitled" }),
      widened: old !== undefined && isFullWidth(page) && !isFullWidth(old),
      databases: [...now.databases.values()]
        .filter((database) => was.databases.get(database.id) !== database)
        .map((database) => previewDatabase(was.databases.get(database.id), database, databases))
        .filter(showsChange),
      dashboard: previewTiles(page.blocks, was.tiles),
      removedViews: [...was.tiles.values()].filter(({ id }) => !now.tiles.has(id)).map(tileName),
      text: previewTexts(oldTexts, texts),
    };
  };
  return Object.values(after.pages)
    .filter((page) => before.pages[page.id] !== page && !isPasswordLocked(after.pages, page))
    .map(previewPage)
    .filter((preview) => !isEmpty(preview));
}
