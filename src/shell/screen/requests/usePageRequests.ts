import { useEffect, useEffectEvent, useRef } from "react";
import { type PageTarget, setPageQuery } from "../../../api/pageLinks.ts";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { workspaceIds } from "../../../cloud/account/accountStorage.ts";
import { desktop } from "../../../platform/shell.ts";
import { followEvent } from "../../../platform/windowEvents.ts";
import { useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { useCloudLocked } from "../../gate/cloudLock.ts";
import { type OpenScreen, useScreenState, useSelectedPageId } from "../screenContext.ts";

function linkInAddress(): PageTarget {
  const { searchParams } = new URL(window.location.href);
  return { pageId: searchParams.get("page") ?? "", ws: searchParams.get("ws") ?? "" };
}

function forgetLink(): void {
  const address = new URL(window.location.href);
  address.searchParams.delete("page");
  address.searchParams.delete("ws");
  window.history.replaceState(window.history.state, "", address);
}

/**
 * The address goes on naming the page of a link until another one is shown: loading the window anew must
 * not lead back to it.
 */
function forgetOtherLink(shown: PageTarget): void {
  const { pageId, ws } = linkInAddress();
  if ((pageId && pageId !== shown.pageId) || (ws && ws !== shown.ws)) forgetLink();
}

/** Nor must the workspace that is opened next. A link that leads there stays. */
function forgetLinkInto(leftId: string): void {
  const { pageId, ws } = linkInAddress();
  if (pageId && (!ws || ws === leftId)) forgetLink();
}

/** Opens the pages that links, notifications and the desktop app ask for, in whichever workspace they are. */
export function usePageRequests({ actions, showToast, store }: OpenScreen): void {
  const { activeId, activeTeam, activeSpace, cloudTeam, teams, spaces, switchTo } = useAccount();

  const open = useEffectEvent((target: PageTarget) => {
    if (!target.ws || target.ws === activeId) return actions.selectPage(target.pageId);
    if (!workspaceIds({ teams, spaces }).includes(target.ws))
      return showToast("That page is in a workspace you're not in.", "error");
    setPageQuery(target);
    switchTo(target.ws);
  });

  const { syncState } = useWorkspaceStatus(store);
  const isCloudLocked = useCloudLocked();
  const followsCloud = cloudTeam !== null && !activeTeam && !activeSpace && !isCloudLocked;
  /** A page that this device does not have may still come from another one. */
  const isComplete = !followsCloud || syncState === "synced";
  const hasMovedOn = useScreenState((state) => state.navigation.history.length > 1);
  /** The link that led here, until it was followed. */
  const link = useRef<PageTarget | null>(null);
  useEffect(() => {
    link.current = linkInAddress();
  }, []);
  useEffect(() => {
    const target = link.current;
    if (!target?.pageId || (!isComplete && !hasMovedOn)) return;
    link.current = null;
    if (!hasMovedOn) open(target);
  }, [isComplete, hasMovedOn]);
  const shownId = useSelectedPageId();
  useEffect(() => forgetOtherLink({ pageId: shownId, ws: activeId }), [shownId, activeId]);
  useEffect(() => () => forgetLinkInto(activeId), [activeId]);

  useEffect(() => {
    const stopRequests = followEvent("ruvel:open-page", (target) => open(target));
    const stopDesktop = desktop()?.onOpenPage?.((pageId, ws) => open({ pageId, ws }));
    return () => {
      stopRequests();
      stopDesktop?.();
    };
  }, []);
}
