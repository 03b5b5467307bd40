import { rebaseWorkspace } from "../../model/merge/rebase.ts";
import { renumberRows } from "../../model/merge/renumberRows.ts";
import { restoreFromTrash } from "../../model/operations/trash.ts";
import { changedPageIds, findPage, withPage } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";
import type { AppliedChange } from "./appliedChange.ts";
import { idsIn, keptNames } from "./keptNames.ts";
import { lostChanges } from "./lostChanges.ts";
import { BuildError } from "./tool.ts";
import { quoteSnippet } from "./toolRecords.ts";

const quotedTitle = ({ title }: Page) => quoteSnippet(title || "Untitled");

/** A page without its home would be found nowhere, and what was written into a deleted page would go with it. */
function refuseLostPages({ before, after }: AppliedChange, newest: Workspace, ids: readonly string[]): void {
  for (const id of ids) {
    const [was, next] = [before.pages[id], after.pages[id]];
    const home = next && (was ?? findPage(before.pages, next.parentId ?? ""));
    if (home && !findPage(newest.pages, home.id))
      throw new BuildError(`${quotedTitle(home)} was deleted meanwhile, so nothing was changed.`);
  }
}

/** Pages that the change threw away stay when somebody wrote in them, or below them, meanwhile. */
function keepWrittenPages({ before, after }: AppliedChange, newest: Workspace, merged: Workspace) {
  const known = new Set(before.trash);
  const written = after.trash.filter(
    (entry) =>
      !known.has(entry) &&
      [entry.page, ...entry.descendants].some(
        ({ id }) => newest.pages[id] && newest.pages[id] !== before.pages[id],
      ),
  );
  if (written.length === 0) return { workspace: merged, kept: [] };
  const restored = written.reduce((current, { page }) => restoreFromTrash(current, page.id), merged);
  const pages = healPageLinks(restored.pages, new Set(written.map(({ page }) => page.id)));
  return { workspace: { ...restored, pages }, kept: written.map(({ page }) => page.title || "Untitled") };
}

/** Asks whether a block or row is anywhere in a workspace; only the pages that changed are gone through, and once. */
function presence(before: Workspace, newest: Workspace): (id: string) => boolean {
  let ids: Set<string> | undefined;
  return (id) => {
    ids ??= new Set(
      changedPageIds(before.pages, newest.pages).flatMap((pageId) => [
        ...idsIn(newest.pages[pageId]?.blocks ?? []),
      ]),
    );
    return ids.has(id);
  };
}

const listNames = (names: Iterable<string>) => Array.from(names, (name) => quoteSnippet(name)).join(", ");

/**
 * Brings what a tool made of an earlier workspace into the newest one: the run itself, so that the ids in its answer
 * hold. What anybody wrote meanwhile stays, and lines for the answer name what therefore was not changed or deleted. It
 * refuses with a `BuildError` when something is gone that the change needs.
 */
export function bringIntoNewest(
  change: AppliedChange,
  newest: Workspace,
): [workspace: Workspace, lines: string[]] {
  const { before, after } = change;
  if (newest === before) return [after, []];
  const ids = changedPageIds(before.pages, after.pages);
  refuseLostPages(change, newest, ids);
  const rebased = keepWrittenPages(change, newest, rebaseWorkspace(newest, before, after));
  const { kept } = rebased;
  let { workspace } = rebased;
  const isThere = presence(before, newest);
  const [unmade, joined] = [new Set<string>(), new Set<string>()];
  for (const id of ids) {
    const [was, next, theirs, merged] = [before, after, newest, workspace].map(({ pages }) => pages[id]);
    if (!was || !next || !theirs || !merged || theirs === was) continue;
    const lost = lostChanges({ before: was, after: next, theirs, merged }, was.title || "Untitled", isThere);
    if (lost.deleted.size > 0)
      throw new BuildError(`Deleted meanwhile, so nothing was changed: ${listNames(lost.deleted)}`);
    for (const name of lost.unmade) unmade.add(name);
    for (const name of lost.joined) joined.add(name);
    kept.push(...keptNames(was.blocks, next.blocks, merged.blocks));
    workspace = withPage(workspace, renumberRows(merged, theirs));
  }
  const lines = [
    ...(unmade.size > 0 ? [`Not changed, as somebody changed it meanwhile: ${listNames(unmade)}`] : []),
    ...(joined.size > 0 ? [`Joined with what somebody wrote there meanwhile: ${listNames(joined)}`] : []),
    ...(kept.length > 0 ? [`Not deleted, as somebody changed it meanwhile: ${listNames(kept)}`] : []),
  ];
  return [workspace, lines];
}
