import { findPage, type PageMap } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import { type AnyPage, type FrontPlace, isSamePage, ownPage, type Place } from "./places/place.ts";

export interface Tab {
  page: AnyPage;
  /** Stands in front of the page until it is closed or a page is opened in the tab. */
  front: FrontPlace | null;
}

/** The tabs, and the way back and forward through the pages that were opened. */
export interface Navigation {
  /** One at least. */
  tabs: readonly Tab[];
  active: number;
  history: readonly AnyPage[];
  /** The place of the current entry in the history. */
  at: number;
}

const maxHistory = 100;

const isThere = (page: AnyPage, pages: PageMap) =>
  page.kind === "shared" || findPage(pages, page.pageId) !== undefined;

export function startNavigation(pageId: string): Navigation {
  return { tabs: [{ page: ownPage(pageId), front: null }], active: 0, history: [], at: -1 };
}

const activeTab = ({ tabs, active }: Navigation) => tabs[active] as Tab;

/** What the person looks at. */
export function placeOnScreen(navigation: Navigation): Place {
  const { page, front } = activeTab(navigation);
  return front ?? page;
}

/** The page of the open workspace that is selected, also when something stands in front of it; empty when there is none. */
export function selectedPageId(navigation: Navigation): string {
  const { page } = activeTab(navigation);
  return page.kind === "page" ? page.pageId : "";
}

/** Puts a place in front of the page in the active tab; null takes it away. */
export function setFront(navigation: Navigation, front: FrontPlace | null): Navigation {
  const { tabs, active } = navigation;
  const tab = activeTab(navigation);
  return tab.front === front ? navigation : { ...navigation, tabs: tabs.with(active, { ...tab, front }) };
}

/** Changes the page of the active tab and adds it to the way back. What is in front of it stays there. */
export function showPage(navigation: Navigation, page: AnyPage): Navigation {
  const { tabs, active, history, at } = navigation;
  const tab = activeTab(navigation);
  const shown = isSamePage(tab.page, page)
    ? navigation
    : { ...navigation, tabs: tabs.with(active, { ...tab, page }) };
  if (!page.pageId || isSamePage(history[at], page)) return shown;
  const longer = [...history.slice(0, at + 1), page].slice(-maxHistory);
  return { ...shown, history: longer, at: longer.length - 1 };
}

/** Opens a page in the active tab, in place of whatever stood there. */
export function selectPage(navigation: Navigation, page: AnyPage): Navigation {
  return showPage(setFront(navigation, null), page);
}

/** Opens a tab right behind the active one. */
export function openTab(navigation: Navigation, page: AnyPage): Navigation {
  const { tabs, active } = navigation;
  const isFirst = activeTab(navigation).page.pageId === "";
  if (isFirst) return selectPage(navigation, page);
  const opened = tabs.toSpliced(active + 1, 0, { page, front: null });
  return showPage({ ...navigation, tabs: opened, active: active + 1 }, page);
}

/** Goes to a tab, whose page then is the latest on the way back. */
function goToTab(navigation: Navigation, active: number): Navigation {
  const next = { ...navigation, active };
  return showPage(next, activeTab(next).page);
}

export function selectTab(navigation: Navigation, index: number): Navigation {
  const isOther = index !== navigation.active && navigation.tabs[index] !== undefined;
  return isOther ? goToTab(navigation, index) : navigation;
}

/** The last tab stays open. */
export function closeTab(navigation: Navigation, index: number): Navigation {
  const { tabs, active } = navigation;
  if (tabs.length < 2 || tabs[index] === undefined) return navigation;
  const left = tabs.toSpliced(index, 1);
  return goToTab(
    { ...navigation, tabs: left },
    index < active ? active - 1 : Math.min(active, left.length - 1),
  );
}

/** Where a step back or forward leads; deleted pages and the page of the tab are passed over. */
function historyTarget(navigation: Navigation, step: -1 | 1, pages: PageMap): number | undefined {
  const { history } = navigation;
  const current = activeTab(navigation).page;
  for (let at = navigation.at + step; at >= 0 && at < history.length; at += step) {
    const page = history[at];
    if (page && !isSamePage(page, current) && isThere(page, pages)) return at;
  }
  return undefined;
}

export function canMoveInHistory(navigation: Navigation, step: -1 | 1, pages: PageMap): boolean {
  return historyTarget(navigation, step, pages) !== undefined;
}

export function moveInHistory(navigation: Navigation, step: -1 | 1, pages: PageMap): Navigation {
  const at = historyTarget(navigation, step, pages);
  const page = at === undefined ? undefined : navigation.history[at];
  return at === undefined || !page ? navigation : selectPage({ ...navigation, at }, page);
}

/** Shows the latest page of the open workspace. */
export function selectRecentPage(navigation: Navigation, workspace: Workspace): Navigation {
  const { pages, recents, rootPageIds } = workspace;
  return showPage(navigation, ownPage([...recents, ...rootPageIds].find((id) => pages[id]) ?? ""));
}

/**
 * Leaves pages that no longer exist: tabs in the background close unless something stands in front of them, and the active
 * one goes to a recent page.
 */
export function followWorkspace(navigation: Navigation, workspace: Workspace): Navigation {
  const { tabs, active } = navigation;
  const isKept = ({ page, front }: Tab, index: number) =>
    index === active || front !== null || isThere(page, workspace.pages);
  const kept = tabs.filter(isKept);
  const next =
    kept.length === tabs.length
      ? navigation
      : { ...navigation, tabs: kept, active: tabs.slice(0, active).filter(isKept).length };
  const { page } = activeTab(next);
  return isThere(page, workspace.pages) ? showPage(next, page) : selectRecentPage(next, workspace);
}
