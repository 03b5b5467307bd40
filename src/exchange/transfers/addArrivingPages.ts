import { holdersIn, innerLists } from "../../model/blocks/blockWalk.ts";
import { newId } from "../../model/ids.ts";
import { mapJsonStrings } from "../../model/media/jsonStrings.ts";
import { addPages } from "../../model/operations/pages.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";
import { mentionChipPattern } from "../../model/text/mentionChips.ts";

/** Tells the ids of blocks, and of the columns and rows that hold more of them. */
function visitIds(blocks: readonly Block[], visit: (id: string) => void): void {
  for (const block of blocks) {
    visit(block.id);
    for (const { id } of holdersIn(block)?.holders ?? []) visit(id);
    for (const list of innerLists(block)) visitIds(list, visit);
  }
}

function visitPageIds(pages: Iterable<Page>, visit: (id: string) => void): void {
  for (const { id, blocks } of pages) {
    visit(id);
    visitIds(blocks, visit);
  }
}

/**
 * The pages with new ids in place of those that are taken, and with every link among them changed alike. A page
 * that was moved away and brought back from the trash since is another page than the one that returns.
 */
function withFreeIds(arriving: readonly Page[], living: PageMap): readonly Page[] {
  const own = new Set<string>();
  visitPageIds(arriving, (id) => own.add(id));
  const renewed = new Map<string, string>();
  visitPageIds(Object.values(living), (id) => {
    if (own.has(id)) renewed.set(id, newId(/^[a-z-]+(?=_)/.exec(id)?.[0]));
  });
  if (renewed.size === 0) return arriving;
  const renew = (id: string) => renewed.get(id) ?? id;
  const renewAll = (mention: string) => mention.replace(/[\w-]+/g, renew);
  return mapJsonStrings(arriving, (text) =>
    text.includes("@[") ? text.replace(mentionChipPattern, renewAll) : renew(text),
  );
}

/** Takes in pages from another workspace, the main one first; answers it as it stands here. */
export function addArrivingPages(workspace: Workspace, arriving: readonly Page[]): [Workspace, Page] {
  const pages = withFreeIds(arriving, workspace.pages);
  const ids = new Set(pages.map(({ id }) => id));
  const cleared: Workspace = {
    ...workspace,
    rootPageIds: workspace.rootPageIds.filter((id) => !ids.has(id)),
    // What was moved away from here has come back.
    trash: workspace.trash.filter((entry) => !ids.has(entry.page.id)),
  };
  return [addPages(cleared, pages), pages[0] as Page];
}
