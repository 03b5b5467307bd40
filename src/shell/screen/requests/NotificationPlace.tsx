import { useEffect, useEffectEvent } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import type { NotificationItem } from "../../../cloud/notifications/centreState.ts";
import {
  attachNotificationWorkspace,
  updateNotificationPages,
} from "../../../cloud/notifications/openNotification.ts";
import { refreshReminders } from "../../../cloud/notifications/reminders/reminderService.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { useScreen } from "../screenContext.ts";

const reminderPause = 800;

/** Notifications open their page here, and reminders follow what the pages say. */
export function NotificationPlace({ teamId }: { teamId: string | null }) {
  const { store, actions, pages, showToast } = useScreen();
  const { activeId, user } = useAccount();
  const userId = user?.id;
  const openItem = useEffectEvent((item: NotificationItem) => {
    if (item.databaseId && item.rowId) actions.openRow(item.databaseId, item.rowId);
    else if (item.pageId && pages()[item.pageId]) actions.openPageAt(item.pageId, { blockId: item.blockId });
    else showToast("That page is no longer here.", "error");
  });
  useEffect(
    () => attachNotificationWorkspace(activeId, teamId, pages(), (item) => openItem(item)),
    [activeId, teamId, pages],
  );

  useEffect(() => {
    let known: PageMap | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = () => {
      if (pages() === known) return;
      known = pages();
      updateNotificationPages(activeId, known);
      clearTimeout(timer);
      timer = setTimeout(() => refreshReminders(activeId, pages(), userId), reminderPause);
    };
    follow();
    const stop = store.subscribe(follow);
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [activeId, store, pages, userId]);
  return null;
}
