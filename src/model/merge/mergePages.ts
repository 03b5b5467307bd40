import { mapShared } from "../blocks/blockWalk.ts";
import type {
  AddonBlock,
  Block,
  ButtonBlock,
  Column,
  ColumnsBlock,
  DatabaseBlock,
  Page,
  PageComment,
  Row,
  TextBlock,
  TrashEntry,
} from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { type FieldRules, mergeAddonData, mergeFields, mergeFlatFields } from "./mergeFields.ts";
import { keepLocal, listMergerBy, mergeIdList, mergeKeyedLists } from "./mergeLists.ts";
import { mergeText } from "./mergeText.ts";
import { joinMovedBlocks } from "./movedBlocks.ts";

const later = (_base: number | undefined, local: number | undefined, remote: number | undefined) =>
  Math.max(local ?? 0, remote ?? 0);

const mergeBlockList = listMergerBy<Block>(mergeBlock);

export function mergeBlockLists(base: Block[] | undefined, local: Block[], remote: Block[]): Block[] {
  return mergeBlockList(base, local, remote);
}

/** For block lists that may be missing: the last one removed stays removed. */
const mergeOptionalBlocks = (base?: Block[], local?: Block[], remote?: Block[]) =>
  local || remote ? mergeBlockList(base, local, remote) : undefined;

export function mergeRow(base: Row | undefined, local: Row, remote: Row): Row {
  return mergeFields(base, local, remote, {
    cells: (before, here, there) => mergeFlatFields(before, here, there) ?? here,
    blocks: mergeOptionalBlocks,
    updatedAt: later,
  });
}

const mergeColumn = (base: Column | undefined, local: Column, remote: Column) =>
  mergeFields(base, local, remote, { optionColors: mergeFlatFields });

const textRules: FieldRules<TextBlock> = {
  // Without a common text all of both would count as written just now, and stand there twice.
  content: (base, local, remote) => (base === undefined ? local : mergeText(base, local ?? "", remote ?? "")),
  children: mergeOptionalBlocks,
};
const addonRules: FieldRules<AddonBlock> = { data: mergeAddonData, files: mergeFlatFields };
const buttonRules: FieldRules<ButtonBlock> = { template: mergeBlockLists };
const columnsRules: FieldRules<ColumnsBlock> = {
  columns: listMergerBy((base, local, remote) =>
    mergeFields(base, local, remote, { blocks: mergeBlockLists }),
  ),
};
const databaseRules: FieldRules<DatabaseBlock> = {
  columns: listMergerBy(mergeColumn),
  rows: listMergerBy(mergeRow),
  templates: listMergerBy(mergeRow),
  filters: listMergerBy(keepLocal),
  views: listMergerBy((base, local, remote) => mergeFields(base, local, remote)),
  // Both sides made rows: the next one must not repeat a number of either.
  nextRowNumber: later,
};

function rulesFor(type: Block["type"]): object {
  switch (type) {
    case "addon":
      return addonRules;
    case "columns":
      return columnsRules;
    case "database":
      return databaseRules;
    case "button":
      return buttonRules;
    case "divider":
    case "image":
    case "embed":
    case "page":
    case "table":
    case "toc":
    case "file":
    case "equation":
    case "breadcrumb":
    case "view":
      return {};
    default:
      return textRules;
  }
}

/** Merges a block that both sides changed; a change of its kind keeps the local block whole. */
export function mergeBlock(base: Block | undefined, local: Block, remote: Block): Block {
  if (local.type !== remote.type || (base && base.type !== local.type)) return local;
  return mergeFields(base, local, remote, rulesFor(local.type));
}

export function mergePage(base: Page | undefined, local: Page, remote: Page): Page {
  return mergeFields<Page>(base, local, remote, {
    blocks: (base = [], local, remote) =>
      joinMovedBlocks(mergeBlockLists(base, local, remote), { base, local, remote }, mergeBlock),
    comments: listMergerBy<PageComment>((before, here, there) => mergeFields(before, here, there)),
    updatedAt: later,
  });
}

/** The order of the top-level pages and the trash. */
export interface WorkspaceMeta {
  rootPageIds: string[];
  trash: TrashEntry[];
}

/** Both sides threw the same page away: each copy may hold words that the other never saw. */
function joinTrashEntries(local: TrashEntry, remote: TrashEntry): TrashEntry {
  const joinPages = (here: Page[], there: Page[]) => {
    const others = new Map(there.map((page) => [page.id, page]));
    const joined = mapShared(here, (page) => {
      const other = others.get(page.id);
      others.delete(page.id);
      return other ? mergePage(undefined, page, other) : page;
    });
    return others.size > 0 ? [...joined, ...others.values()] : joined;
  };
  const page = mergePage(undefined, local.page, remote.page);
  const descendants = joinPages(local.descendants, remote.descendants);
  const isLocal = page === local.page && descendants === local.descendants;
  return isLocal ? local : { ...local, page, descendants };
}

export function mergeTrash(base: TrashEntry[], local: TrashEntry[], remote: TrashEntry[]): TrashEntry[] {
  const merge = (own: TrashEntry[]) =>
    mergeKeyedLists(base, own, remote, (entry) => entry.page.id, keepLocal);
  if (local === remote || local === base || remote === base) return merge(local);
  const index = (entries: TrashEntry[]) => new Map(entries.map((entry) => [entry.page.id, entry]));
  const [before, there] = [index(base), index(remote)];
  return merge(
    mapShared(local, (entry) => {
      const other = there.get(entry.page.id);
      if (!other || deepEqual(entry, other)) return entry;
      const old = before.get(entry.page.id);
      return old && (deepEqual(entry, old) || deepEqual(other, old)) ? entry : joinTrashEntries(entry, other);
    }),
  );
}

export function mergeWorkspaceMeta(
  base: WorkspaceMeta,
  local: WorkspaceMeta,
  remote: WorkspaceMeta,
): WorkspaceMeta {
  const rootPageIds = mergeIdList(base.rootPageIds, local.rootPageIds, remote.rootPageIds);
  const trash = mergeTrash(base.trash, local.trash, remote.trash);
  const isSide = (side: WorkspaceMeta) => side.rootPageIds === rootPageIds && side.trash === trash;
  if (isSide(local)) return local;
  return isSide(remote) ? remote : { rootPageIds, trash };
}
