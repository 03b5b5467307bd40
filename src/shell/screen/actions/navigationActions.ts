import { pageOfDatabase } from "../../../model/databaseIndex.ts";
import { withRecent } from "../../../model/operations/recents.ts";
import { findPage } from "../../../model/pageMap.ts";
import { parseRowPageId } from "../../../model/pageRules.ts";
import { topLevelPages } from "../../../model/pageTree.ts";
import { leaveRowInPlace } from "../../../pages/row/rowInPlace.ts";
import { desktop } from "../../../platform/shell.ts";
import { heedSecondPress, ignoreSecondPress } from "../../../ui/lastPress.ts";
import { type FrontPlace, ownPage, type SharedPlace } from "../places/place.ts";
import { isInFront } from "../places/placeKinds.ts";
import type { Screen } from "../screenContext.ts";
import * as tabs from "../tabs.ts";
import { writeOnPage } from "./focusOnPage.ts";
import { blockShower } from "./showBlock.ts";

/** Opening pages, tabs and places. */
export function navigationActions(screen: Screen, workspaceId: string) {
  const { store, memory, navigate, selectedId, workspace, pages, showToast } = screen;

  /** What people open is remembered as the latest, and whoever did it with a key goes on writing there. */
  const remember = () => {
    const pageId = selectedId();
    if (!pageId) return;
    store.update((current) => withRecent(current, pageId), { history: "skip" });
    writeOnPage();
  };

  /** Shows a page that was just made or brought back: who does that puts it among the recent ones, too. */
  const setSelectedPage = (pageId: string) => {
    navigate((navigation) => tabs.selectPage(navigation, ownPage(pageId)));
    memory.set({ isPageChosen: true });
  };

  /** Ordinary navigation: the page comes to the front and is remembered as the latest. */
  const selectPage = (pageId: string) => {
    // Links go on naming pages that are in the trash or gone.
    if (!findPage(pages(), pageId)) return showToast("That page is no longer here.", "error");
    setSelectedPage(pageId);
    remember();
  };

  const showBlock = blockShower(() => pages()[selectedId()]?.blocks ?? []);

  const openRow = (databaseId: string, rowId: string, template = false) => {
    const page = pageOfDatabase(pages(), databaseId);
    if (!page) return;
    memory.set({ pendingPeek: { pageId: page.id, blockId: databaseId, rowId, template } });
    selectPage(page.id);
  };

  const openPageAt = (pageId: string, { query, blockId }: { query?: string; blockId?: string } = {}) => {
    selectPage(pageId);
    if (query) {
      const { find } = memory.state;
      memory.set({ find: { ...find, isOpen: true, query } });
    }
    showBlock(blockId);
  };

  const openTab = (pageId: string) => {
    navigate((navigation) => tabs.openTab(navigation, ownPage(pageId)));
    remember();
  };
  const moveInHistory = (step: -1 | 1) => {
    navigate((navigation) => tabs.moveInHistory(navigation, step, pages()));
    memory.set({ isPageChosen: false });
    remember();
  };
  const placeOnScreen = () => tabs.placeOnScreen(memory.state.navigation);
  /** Back to the page behind a place, or from a page of another workspace to the own ones. */
  const closePlace = () => {
    const hasPageBehind = isInFront(placeOnScreen());
    navigate((navigation) =>
      hasPageBehind ? tabs.setFront(navigation, null) : tabs.selectRecentPage(navigation, workspace()),
    );
  };
  const openWindow = (pageId = selectedId()) => {
    // The new window reads what is stored, and this may be a page that was made a moment ago.
    void store.saveNow();
    desktop()?.window?.open?.(pageId, workspaceId);
  };

  return {
    selectPage,
    openPageAt,
    openRow,
    showBlock,
    openTab,
    openWindow,
    setSelectedPage,
    /** Lets another page stand where one goes away; what is in front of it stays. */
    replacePage: (pageId: string) => navigate((navigation) => tabs.showPage(navigation, ownPage(pageId))),
    /** Opens a view of an add-on in the active tab, or leads back to the page behind it. */
    toggleView: (key: string) => {
      const place = placeOnScreen();
      const isOpen = place.kind === "view" && place.key === key;
      navigate((navigation) => tabs.setFront(navigation, isOpen ? null : { kind: "view", key }));
    },
    /** Opens something else than a page of the workspace in the active tab. */
    openPlace: (place: SharedPlace | FrontPlace) =>
      navigate((navigation) =>
        isInFront(place) ? tabs.setFront(navigation, place) : tabs.selectPage(navigation, place),
      ),
    closePlace,
    /** What covers the page closes, a row as well; otherwise the page before comes back. */
    goBack: () => {
      if (isInFront(placeOnScreen())) closePlace();
      else if (!leaveRowInPlace()) moveInHistory(-1);
      heedSecondPress();
    },
    openFromSidebar: (id: string) => {
      // On a phone the sidebar gives way to the page.
      ignoreSecondPress();
      const row = parseRowPageId(id);
      if (row) openRow(row.databaseId, row.rowId);
      else selectPage(id);
    },
    openPageIn: (pageId: string, where: "tab" | "window") =>
      where === "tab" ? openTab(pageId) : openWindow(pageId),
    newTab: () => {
      const pageId = topLevelPages(workspace())[0]?.id ?? selectedId();
      if (pageId) openTab(pageId);
    },
    selectTab: (index: number) => {
      navigate((navigation) => tabs.selectTab(navigation, index));
      remember();
    },
    closeTab: (index = memory.state.navigation.active) => {
      navigate((navigation) => tabs.closeTab(navigation, index));
      remember();
    },
    moveInHistory,
    openParentPage: (): boolean => {
      const parentId = pages()[selectedId()]?.parentId;
      if (!parentId || !pages()[parentId]) return false;
      selectPage(parentId);
      return true;
    },
  };
}
export type NavigationActions = ReturnType<typeof navigationActions>;
