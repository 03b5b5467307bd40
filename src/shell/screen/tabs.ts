import { findPage, type PageMap } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";

/** A full-page view of an add-on, shown in a tab in front of its page. */
export interface AddonView {
  key: string;
  params?: unknown;
}

export interface Tab {
  pageId: string;
  view?: AddonView;
}

/** What the person looks at: the selected page, the tabs, and the way back and forward. */
export interface Navigation {
  pageId: string;
  tabs: readonly Tab[];
  active: number;
  history: readonly string[];
  /** The place of the current entry in the history. */
  at: number;
}

const maxHistory = 100;

export function startNavigation(pageId: string): Navigation {
  return { pageId, tabs: [], active: 0, history: [], at: -1 };
}

const withActiveTab = (navigation: Navigation, tab: Tab): Navigation =>
  navigation.tabs.length === 0
    ? { ...navigation, tabs: [tab], active: 0 }
    : { ...navigation, tabs: navigation.tabs.with(navigation.active, tab) };

/** The active view, or undefined while a page is shown. */
export function activeView({ tabs, active }: Navigation): AddonView | undefined {
  return tabs[active]?.view;
}

/** Selects a page in the active tab and adds it to the way back; a view in front of it stays. */
export function showPage(navigation: Navigation, pageId: string): Navigation {
  if (!pageId) return navigation.pageId ? { ...navigation, pageId } : navigation;
  const tab = navigation.tabs[navigation.active];
  const isCurrent = navigation.history[navigation.at] === pageId;
  if (navigation.pageId === pageId && tab?.pageId === pageId && isCurrent) return navigation;
  const history = isCurrent
    ? navigation.history
    : [...navigation.history.slice(0, navigation.at + 1), pageId].slice(-maxHistory);
  return {
    ...withActiveTab(navigation, { ...tab, pageId }),
    pageId,
    history,
    at: isCurrent ? navigation.at : history.length - 1,
  };
}

export function setActiveView(navigation: Navigation, view: AddonView | undefined): Navigation {
  const tab = navigation.tabs[navigation.active];
  if (!tab || tab.view === view) return navigation;
  return withActiveTab(navigation, view ? { ...tab, view } : { pageId: tab.pageId });
}

/** Ordinary navigation: the page comes to the front of its tab. */
export function selectPage(navigation: Navigation, pageId: string): Navigation {
  return showPage(setActiveView(navigation, undefined), pageId);
}

/** Opens a tab right behind the active one. */
export function openTab(navigation: Navigation, pageId: string): Navigation {
  const active = navigation.tabs.length === 0 ? 0 : navigation.active + 1;
  return selectPage(
    { ...navigation, tabs: navigation.tabs.toSpliced(active, 0, { pageId }), active },
    pageId,
  );
}

export function selectTab(navigation: Navigation, index: number): Navigation {
  const tab = navigation.tabs[index];
  return tab ? showPage({ ...navigation, active: index }, tab.pageId) : navigation;
}

/** The last tab stays open. */
export function closeTab(navigation: Navigation, index: number): Navigation {
  if (navigation.tabs.length < 2 || !navigation.tabs[index]) return navigation;
  const tabs = navigation.tabs.toSpliced(index, 1);
  const active =
    index < navigation.active ? navigation.active - 1 : Math.min(navigation.active, tabs.length - 1);
  return showPage({ ...navigation, tabs, active }, tabs[active]?.pageId ?? "");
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
  const isKept = (tab: Tab, index: number) =>
    index === navigation.active || tab.view !== undefined || findPage(pages, tab.pageId) !== undefined;
  let next = navigation;
  if (!navigation.tabs.every(isKept)) {
    const closedBefore = navigation.tabs
      .slice(0, navigation.active)
      .filter((tab, index) => !isKept(tab, index));
    next = {
      ...navigation,
      tabs: navigation.tabs.filter(isKept),
      active: navigation.active - closedBefore.length,
    };
  }
  if (findPage(pages, next.pageId)) return next.tabs.length === 0 ? showPage(next, next.pageId) : next;
  return showPage(next, [...recents, ...rootPageIds].find((id) => pages[id]) ?? "");
}
