import { useEffect, useEffectEvent } from "react";
import { openPageEvent, type PageTarget, setPageQuery } from "../../api/pageLinks.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../cloud/account/accountStorage.ts";
import { desktop } from "../../platform/shell.ts";
import type { OpenScreen } from "./screenContext.ts";

/** Opens the pages that links, notifications and the desktop app ask for, in whichever workspace they are. */
export function usePageRequests({ actions, pages, showToast }: OpenScreen): void {
  const { activeId, teams, spaces, switchTo } = useAccount();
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
