import { useEffect, useEffectEvent } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { followDates } from "../../editor/text/inline/followDates.ts";
import { tellWaitingFates } from "../../exchange/sharing/pageFates.ts";
import { askForLastingStorage } from "../../platform/lastingStorage.ts";
import { fetchLazyParts } from "../../ui/lazyPart.tsx";
import { keepInterface } from "../offline/keepInterface.ts";
import { NotificationService } from "./NotificationService.tsx";
import { sendWaiting } from "./sendWaiting.ts";

/** After a failure, and for servers that come back while the network held. */
const sendAgainAfter = 30_000;

/** What goes on for a signed-in person whichever workspace is on screen; it shows nothing itself. */
export function BackgroundWork({ userId }: { userId: string }) {
  const account = useAccount();
  const { activeId, api } = account;
  // What people may need in a moment comes before what the next start needs.
  useEffect(() => void fetchLazyParts().then(keepInterface), []);
  useEffect(() => void askForLastingStorage().catch(() => {}), []);
  useEffect(followDates, []);

  const send = useEffectEvent((signal: AbortSignal) => sendWaiting(account, userId, signal));
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever comes on screen sends for itself
  useEffect(() => {
    const screen = new AbortController();
    const sendNow = () => {
      void send(screen.signal);
      void tellWaitingFates(api, userId);
    };
    sendNow();
    const timer = setInterval(sendNow, sendAgainAfter);
    window.addEventListener("online", sendNow);
    return () => {
      screen.abort();
      clearInterval(timer);
      window.removeEventListener("online", sendNow);
    };
  }, [activeId, api, userId]);
  return <NotificationService userId={userId} />;
}
