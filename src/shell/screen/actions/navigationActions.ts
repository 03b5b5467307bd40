import { pageOfDatabase } from "../../../model/databaseIndex.ts";
import { withRecent } from "../../../model/operations/recents.ts";
import { findPage } from "../../../model/pageMap.ts";
import { parseRowPageId } from "../../../model/pageRules.ts";
import { topLevelPages } from "../../../model/pageTree.ts";
import { desktop } from "../../../platform/shell.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { isPhoneLayout } from "../../../ui/phoneLayout.ts";
import { markSearchTarget, scrollTo } from "../../../ui/searchTarget.ts";
import type { Screen } from "../screenContext.ts";
import * as tabs from "../tabs.ts";

/** The page view draws first, then the place is looked up. */
const scrollDelay = 90;
const highlightTime = 2200;

/** Opening pages, tabs and places. */
export function navigationActions({ store, memory, workspace, pages, showToast }: Screen) {
  let scrollTimer: ReturnType<typeof setTimeout> | undefined;

  const remember = () => {
    const { pageId } = memory.state.navigation;
    if (pages()[pageId]) store.update((current) => withRecent(current, pageId), { history: "skip" });
  };

  /** Ordinary navigation: the page comes to the front and is remembered as the latest. */
  const selectPage = (pageId: string) => {
    // Links go on naming pages that are in the trash or gone.
    if (!findPage(pages(), pageId)) return showToast("That page is no longer here.", "error");
    memory.navigate((navigation) => tabs.selectPage(navigation, pageId));
    remember();
  };

  const highlightBlock = (blockId: string) => {
    const element = findBlockElement(document, blockId);
    if (!element) return;
    scrollTo(element, "center");
    markSearchTarget(element, highlightTime);
  };

  const openPageAt = (pageId: string, { query, blockId }: { query?: string; blockId?: string } = {}) => {
    selectPage(pageId);
    if (query) {
      const { find } = memory.state;
      memory.set({ find: { ...find, isOpen: true, query } });
    }
    clearTimeout(scrollTimer);
    if (blockId) scrollTimer = setTimeout(highlightBlock, scrollDelay, blockId);
  };

  const openRow = (databaseId: string, rowId: string, template = false) => {
    const page = pageOfDatabase(pages(), databaseId);
    if (!page) return;
    memory.set({ pendingPeek: { pageId: page.id, blockId: databaseId, rowId, template } });
    if (memory.state.navigation.pageId !== page.id) selectPage(page.id);
  };

  const openTab = (pageId: string) => {
    memory.navigate((navigation) => tabs.openTab(navigation, pageId));
    remember();
  };
  const openWindow = (pageId?: string) => desktop()?.window?.open?.(pageId);

  return {
    selectPage,
    openPageAt,
    openRow,
    openTab,
    openWindow,
    /** Shows a page without adding it to the recent ones; operations that make pages do that themselves. */
    setSelectedPage: (pageId: string) => memory.navigate((navigation) => tabs.selectPage(navigation, pageId)),
    /** On a phone the panel of pages lies over what was chosen in it, also when that was open before. */
    openFromSidebar: (id: string) => {
      const row = parseRowPageId(id);
      if (row) openRow(row.databaseId, row.rowId);
      else selectPage(id);
      if (isPhoneLayout()) memory.set({ isPanelOpen: false });
    },
    openPageIn: (pageId: string, where: "tab" | "window") =>
      where === "tab" ? openTab(pageId) : openWindow(pageId),
    newTab: () => {
      const pageId = topLevelPages(workspace())[0]?.id ?? memory.state.navigation.pageId;
      if (pageId) openTab(pageId);
    },
    selectTab: (index: number) => {
      memory.navigate((navigation) => tabs.selectTab(navigation, index));
      remember();
    },
    closeTab: (index = memory.state.navigation.active) => {
      memory.navigate((navigation) => tabs.closeTab(navigation, index));
      remember();
    },
    moveInHistory: (step: -1 | 1) => {
      memory.navigate((navigation) => tabs.moveInHistory(navigation, step, pages()));
      remember();
    },
    openParentPage: (): boolean => {
      const parentId = pages()[memory.state.navigation.pageId]?.parentId;
      if (!parentId || !pages()[parentId]) return false;
      selectPage(parentId);
      return true;
    },
  };
}
export type NavigationActions = ReturnType<typeof navigationActions>;
