import { useEffect, useEffectEvent } from "react";
import { openPageEvent, type PageTarget, setPageQuery } from "../../api/pageLinks.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../cloud/account/accountStorage.ts";
import { desktop } from "../../platform/shell.ts";
import { type OpenScreen, useScreenState } from "./screenContext.ts";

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
  const { activeId, teams, spaces, switchTo } = useAccount();
  const shownId = useScreenState((state) => state.navigation.pageId);
  useEffect(() => forgetOtherLink({ pageId: shownId, ws: activeId }), [shownId, activeId]);
  const open = useEffectEvent(({ pageId, ws }: PageTarget) => {
    if (!ws || ws === activeId) {
      if (pages()[pageId]) actions.selectPage(pageId);
      else showToast("That page is no longer here.", "error");
      return;
    }
    const isMember = ws === personalWorkspaceId || [...teams, ...spaces].some(({ id }) => id === ws);
    if (!isMember) {
      showToast("That page is in a workspace you're not in.", "error");
      return;
    }
    setPageQuery({ pageId, ws });
    switchTo(ws);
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
