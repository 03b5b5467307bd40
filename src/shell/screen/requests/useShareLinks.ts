/*
 * Joins a pending share link and sends unsent edits of shared pages, each as soon as there is a
 * signed-in user. The two run independently: a failed join is shown as a toast, while failed
 * loading or sending is left for a later start.
 */
import { useEffect, useEffectEvent } from "react";
import { errorText } from "../../../api/apiError.ts";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { joinPendingShare, usePendingShareLink } from "../../../exchange/sharing/shareLinks.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { OpenScreen } from "../screenContext.ts";
import { placeOnScreen } from "../tabs.ts";

const sharedPages = lazyCode(() => import("../../../exchange/sharing/sharedPageSession.ts"), {
  isForLater: true,
});

/** Opens what a link shares once somebody is signed in, and sends what they wrote on shared pages earlier. */
export function useShareLinks({ actions, memory, showToast }: OpenScreen): void {
  const { api, user, notify } = useAccount();
  const link = usePendingShareLink();
  const userId = user?.id;

  const join = useEffectEvent(async () => {
    try {
      const ref = await joinPendingShare(api);
      if (ref) actions.openPlace({ kind: "shared", ...ref });
    } catch (error) {
      showToast(errorText(error, "That shared page could not be opened. Check your connection."), "error");
    }
  });
  useEffect(() => {
    // The link may be there before the sign-in or come after it; whichever is last starts the
    // join.
    if (link && userId) void join();
  }, [link, userId]);

  const sendEarlierEdits = useEffectEvent(async (id: string) => {
    const { sendUnsentEdits } = await sharedPages.fetch();
    // Asked while the edits are being sent, so it reads the place on screen anew each time. Team
    // and page must both match.
    const isOpen = ({ teamId, pageId }: { teamId: string; pageId: string }) => {
      const place = placeOnScreen(memory.state.navigation);
      return place.kind === "shared" && place.teamId === teamId && place.pageId === pageId;
    };
    await sendUnsentEdits({ api, userId: id, notify: (message) => notify(message, "error") }, isOpen);
  });
  useEffect(() => {
    // Without the code, the next start brings another try.
    if (userId) sendEarlierEdits(userId).catch(() => {});
  }, [userId]);
}
