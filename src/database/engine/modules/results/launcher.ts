/*
 * Lists pages to open: those edited today, the favorites, the recent ones or a chosen few. pagesOf
 * finds the pages for the source, and launcherResult cuts them to the limit and keeps only what a
 * link shows.
 */
import { localize } from "../../../../i18n/localize.ts";
import { findPage } from "../../../../model/pageMap.ts";
import type { Page, Workspace } from "../../../../model/records.ts";
import { dayAfter } from "../dates/calendarDays.ts";
import type { ModuleConfig, ModuleSource } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";

type PagesSource = Extract<ModuleSource, { kind: "pages" }>;

function editedToday({ pages }: Workspace, now: Date): Page[] {
  // The start counts and the end does not, so an edit on the boundary belongs to one day only.
  const [start, end] = [0, 1].map((days) => dayAfter(now, days).getTime()) as [number, number];
  return Object.values(pages)
    .filter(({ updatedAt, template }) => updatedAt >= start && updatedAt < end && !template)
    .sort((a, b) => b.updatedAt - a.updatedAt);
}

function pagesOf(workspace: Workspace, source: PagesSource, now: Date): Page[] {
  if (source.which === "today") return editedToday(workspace, now);
  const { favorites, recents, pages } = workspace;
  const ids = { favorites, recent: recents, chosen: source.pageIds ?? [] }[source.which];
  // What was deleted is gone, and rows that open as pages are none.
  return ids.map((id) => findPage(pages, id)).filter((page) => page !== undefined);
}

export function launcherResult(
  config: ModuleConfig,
  source: PagesSource,
  workspace: Workspace,
  now: Date,
): ModuleResult {
  // Cut only after deleted pages are gone: ten favorites, two of them deleted, still fill a limit
  // of eight.
  const pages = pagesOf(workspace, source, now)
    .slice(0, config.options?.limit ?? 8)
    .map(({ id, title, icon }) => ({ id, title: title || localize("Untitled"), ...(icon && { icon }) }));
  return { shape: "pages", pages };
}
