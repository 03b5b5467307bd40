import { useEffect, useEffectEvent } from "react";
import { openPageEvent, type PageTarget, setPageQuery } from "../../../api/pageLinks.ts";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../../cloud/account/accountStorage.ts";
import { findPage } from "../../../model/pageMap.ts";
import { desktop } from "../../../platform/shell.ts";
import { type OpenScreen, useScreenState } from "../screenContext.ts";

/**
 * The address goes on naming the page of a link until another one is shown: loading the window anew must
 * not lead back to it.
 */
function forgetOtherLink(shown: PageTarget): void {
  const address = new URL(window.location.href);
  const { searchParams } = address;
  const isOther = (key: string, value: string) => searchParams.has(key) && searchParams.get(key) !== value;
  if (!isOther("page", shown.pageId) && !isOther("ws", shown.ws)) return;
  searchParams.delete("page");
  searchParams.delete("ws");
  window.history.replaceState(window.history.state, "", address);
}

/** Opens the pages that links, notifications and the desktop app ask for, in whichever workspace they are. */
export function usePageRequests({ actions, pages, showToast }: OpenScreen): void {
  const { activeId, activeTeam, teams, spaces, switchTo } = useAccount();
  const isHere = ({ ws }: PageTarget) => !ws || ws === activeId;
  /** Why a page cannot be opened; empty when it can. */
  const obstacle = (target: PageTarget): string => {
    if (isHere(target)) return findPage(pages(), target.pageId) ? "" : "That page is no longer here.";
    const isMember = [personalWorkspaceId, ...[...teams, ...spaces].map(({ id }) => id)].includes(target.ws);
    return isMember ? "" : "That page is in a workspace you're not in.";
  };

  const checkLink = useEffectEvent(() => {
    const { searchParams } = new URL(window.location.href);
    const target = { pageId: searchParams.get("page") ?? "", ws: searchParams.get("ws") ?? "" };
    // A page of private notes may still come from another device.
    const isLate = !activeTeam && isHere(target);
    const message = target.pageId && !isLate && obstacle(target);
    if (message) showToast(message, "error");
  });
  useEffect(() => checkLink(), []);
  const shownId = useScreenState((state) => state.navigation.pageId);
  useEffect(() => forgetOtherLink({ pageId: shownId, ws: activeId }), [shownId, activeId]);

  const open = useEffectEvent((target: PageTarget) => {
    const message = obstacle(target);
    if (message) showToast(message, "error");
    else if (isHere(target)) actions.selectPage(target.pageId);
    else {
      setPageQuery(target);
      switchTo(target.ws);
    }
  });
  useEffect(() => {
    const onRequest = (event: Event) => open((event as CustomEvent<PageTarget>).detail);
    window.addEventListener(openPageEvent, onRequest);
    const stop = desktop()?.onOpenPage?.((pageId, ws) => open({ pageId, ws }));
    return () => {
      window.removeEventListener(openPageEvent, onRequest);
      stop?.();
    };
  }, []);
}
