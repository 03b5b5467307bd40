import { changeMedia, type MediaChange, withFields } from "../kinds/blockKind.ts";
import { kindOf } from "../kinds/blockKinds.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, MediaRef, Page, TrashEntry, Workspace } from "../records.ts";

type MediaTest = (value: MediaRef) => boolean;

export function mapBlockMedia(block: Block, change: MediaChange): Block {
  return kindOf(block).mapMedia(block, change, (list) => mapBlocksMedia(list, change));
}

export function mapBlocksMedia(blocks: Block[], change: MediaChange): Block[] {
  return mapShared(blocks, (block) => mapBlockMedia(block, change));
}

export function mapPageMedia(page: Page, change: MediaChange): Page {
  const cover = changeMedia(page.cover, change);
  const icon = changeMedia(page.icon, change);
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

export function collectWorkspaceMedia(workspace: Workspace, test: MediaTest): MediaRef[] {
  return collect(test, (note) => mapWorkspaceMedia(workspace, note));
}
