import { findPage, type PageMap } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";

/** What the person looks at: the selected page, the tabs, and the way back and forward. */
export interface Navigation {
  pageId: string;
  /** The page of each tab. */
  tabs: readonly string[];
  active: number;
  history: readonly string[];
  /** The place of the current entry in the history. */
  at: number;
}

const maxHistory = 100;

export function startNavigation(pageId: string): Navigation {
  return { pageId, tabs: [], active: 0, history: [], at: -1 };
}

/** Shows a page in the active tab and adds it to the way back. */
export function selectPage(navigation: Navigation, pageId: string): Navigation {
  const { tabs, active, at } = navigation;
  if (!pageId) return navigation.pageId ? { ...navigation, pageId } : navigation;
  const isCurrent = navigation.history[at] === pageId;
  if (navigation.pageId === pageId && tabs[active] === pageId && isCurrent) return navigation;
  const history = isCurrent
    ? navigation.history
    : [...navigation.history.slice(0, at + 1), pageId].slice(-maxHistory);
  return {
    pageId,
    tabs: tabs.toSpliced(active, 1, pageId),
    active,
    history,
    at: isCurrent ? at : history.length - 1,
  };
}

/** Opens a tab right behind the active one. */
export function openTab(navigation: Navigation, pageId: string): Navigation {
  const active = navigation.tabs.length === 0 ? 0 : navigation.active + 1;
  return selectPage({ ...navigation, tabs: navigation.tabs.toSpliced(active, 0, pageId), active }, pageId);
}

export function selectTab(navigation: Navigation, index: number): Navigation {
  const pageId = navigation.tabs[index];
  return pageId === undefined ? navigation : selectPage({ ...navigation, active: index }, pageId);
}

/** The last tab stays open. */
export function closeTab(navigation: Navigation, index: number): Navigation {
  if (navigation.tabs.length < 2 || navigation.tabs[index] === undefined) return navigation;
  const tabs = navigation.tabs.toSpliced(index, 1);
  const active =
    index < navigation.active ? navigation.active - 1 : Math.min(navigation.active, tabs.length - 1);
  return selectPage({ ...navigation, tabs, active }, tabs[active] ?? "");
}

/** Where a step back or forward leads; deleted pages and the page on screen are passed over. */
function historyTarget(navigation: Navigation, step: -1 | 1, pages: PageMap): number | undefined {
  for (let at = navigation.at + step; at >= 0 && at < navigation.history.length; at += step) {
    const id = navigation.history[at];
    if (id && id !== navigation.pageId && pages[id]) return at;
  }
  return undefined;
}

export function canMoveInHistory(navigation: Navigation, step: -1 | 1, pages: PageMap): boolean {
  return historyTarget(navigation, step, pages) !== undefined;
}

export function moveInHistory(navigation: Navigation, step: -1 | 1, pages: PageMap): Navigation {
  const at = historyTarget(navigation, step, pages);
  const pageId = at === undefined ? undefined : navigation.history[at];
  return at === undefined || !pageId ? navigation : selectPage({ ...navigation, at }, pageId);
}

/** Leaves pages that no longer exist: background tabs close, the screen shows a recent page. */
export function followWorkspace(navigation: Navigation, workspace: Workspace): Navigation {
  const { pages, recents, rootPageIds } = workspace;
  const isKept = (pageId: string, index: number) =>
    index === navigation.active || findPage(pages, pageId) !== undefined;
  let next = navigation;
  if (!navigation.tabs.every(isKept)) {
    const closedBefore = navigation.tabs
      .slice(0, navigation.active)
      .filter((pageId, index) => !isKept(pageId, index));
    next = {
      ...navigation,
      tabs: navigation.tabs.filter(isKept),
      active: navigation.active - closedBefore.length,
    };
  }
  if (findPage(pages, next.pageId)) return next.tabs.length === 0 ? selectPage(next, next.pageId) : next;
  return selectPage(next, [...recents, ...rootPageIds].find((id) => pages[id]) ?? "");
}
