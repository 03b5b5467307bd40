import { mapShared } from "../blocks/blockWalk.ts";
import { isPlainObject } from "../merge/deepEqual.ts";
import type {
  AddonBlock,
  Block,
  ButtonAction,
  MediaRef,
  Page,
  Row,
  TrashEntry,
  Workspace,
} from "../records.ts";

/** Gets one picture value; answers what stands there instead, or nothing to keep it. */
export type MediaChange = (value: MediaRef) => MediaRef | undefined;
type MediaTest = (value: MediaRef) => boolean;

/** The record with the given fields changed; the very record when none of them differs. */
function withFields<Item extends object>(record: Item, fields: Partial<Item>): Item {
  const changed = Object.entries(fields).filter(([key, value]) => value !== record[key as keyof Item]);
  return changed.length === 0 ? record : { ...record, ...Object.fromEntries(changed) };
}

/** A change for one field: an empty or absent value is not handed over. */
function changeValue<Value extends MediaRef | undefined>(value: Value, change: MediaChange): Value {
  return (value && (change(value) as Value | undefined)) || value;
}

function mapRowMedia(row: Row, change: MediaChange): Row {
  const blocks = row.blocks && mapBlocksMedia(row.blocks, change);
  const icon = changeValue(row.icon, change);
  return withFields(row, { blocks, icon, cover: changeValue(row.cover, change) });
}

function mapAddonMedia(block: AddonBlock, change: MediaChange): AddonBlock {
  const preview = changeValue(block.preview, change);
  const entries = Object.entries(block.files ?? {});
  const changed = mapShared(entries, (entry): [string, MediaRef] => {
    const ref = changeValue(entry[1], change);
    return ref === entry[1] ? entry : [entry[0], ref];
  });
  return withFields(block, {
    preview,
    files: changed === entries ? block.files : Object.fromEntries(changed),
  });
}

/** Actions have no fixed place for blocks, but whatever list of blocks one carries is entered. */
function mapActionMedia(action: ButtonAction, change: MediaChange): ButtonAction {
  const lists = Object.entries(action).filter(([, value]) => isBlockList(value));
  return withFields(
    action,
    Object.fromEntries(lists.map(([key, list]) => [key, mapBlocksMedia(list, change)])),
  );
}

function isBlockList(value: unknown): value is Block[] {
  return Array.isArray(value) && value.every((item) => isPlainObject(item) && typeof item.type === "string");
}

export function mapBlockMedia(block: Block, change: MediaChange): Block {
  switch (block.type) {
    case "addon":
      return mapAddonMedia(block, change);
    case "image":
      return withFields(block, { dataUrl: changeValue(block.dataUrl, change) });
    case "columns":
      return withFields(block, {
        columns: mapShared(block.columns, (column) =>
          withFields(column, { blocks: mapBlocksMedia(column.blocks, change) }),
        ),
      });
    case "database": {
      const mapRows = (rows: Row[]) => mapShared(rows, (row) => mapRowMedia(row, change));
      return withFields(block, {
        rows: mapRows(block.rows),
        templates: block.templates && mapRows(block.templates),
      });
    }
    case "button":
      return withFields(block, {
        template: mapBlocksMedia(block.template, change),
        actions: block.actions && mapShared(block.actions, (action) => mapActionMedia(action, change)),
      });
    default:
      return withFields(block, { children: block.children && mapBlocksMedia(block.children, change) });
  }
}

export function mapBlocksMedia(blocks: Block[], change: MediaChange): Block[] {
  return mapShared(blocks, (block) => mapBlockMedia(block, change));
}

export function mapPageMedia(page: Page, change: MediaChange): Page {
  const cover = changeValue(page.cover, change);
  const icon = changeValue(page.icon, change);
  return withFields(page, { cover, icon, blocks: mapBlocksMedia(page.blocks, change) });
}

function mapTrashMedia(trash: TrashEntry[], change: MediaChange): TrashEntry[] {
  return mapShared(trash, (entry) => {
    const page = mapPageMedia(entry.page, change);
    return withFields(entry, {
      page,
      descendants: mapShared(entry.descendants, (descendant) => mapPageMedia(descendant, change)),
    });
  });
}

/** Every picture of a workspace, trash included, goes through the function; the rest is shared. */
export function mapWorkspaceMedia(workspace: Workspace, change: MediaChange): Workspace {
  const changed = Object.entries(workspace.pages)
    .map(([id, page]) => [id, page, mapPageMedia(page, change)] as const)
    .filter(([, page, next]) => next !== page)
    .map(([id, , next]) => [id, next]);
  return withFields(workspace, {
    pages: changed.length > 0 ? { ...workspace.pages, ...Object.fromEntries(changed) } : workspace.pages,
    trash: workspace.trash && mapTrashMedia(workspace.trash, change),
  });
}

/** Runs a walk that changes nothing and keeps each value once that passes the test. */
function collect(test: MediaTest, walk: (change: MediaChange) => void): MediaRef[] {
  const found = new Set<MediaRef>();
  walk((value) => {
    if (test(value)) found.add(value);
    return undefined;
  });
  return [...found];
}

export function collectPageMedia(page: Page, test: MediaTest): MediaRef[] {
  return collect(test, (note) => mapPageMedia(page, note));
}

export function collectTrashMedia(trash: TrashEntry[] | undefined, test: MediaTest): MediaRef[] {
  return collect(test, (note) => mapTrashMedia(trash ?? [], note));
}

export function collectWorkspaceMedia(workspace: Workspace, test: MediaTest): MediaRef[] {
  return collect(test, (note) => mapWorkspaceMedia(workspace, note));
}
