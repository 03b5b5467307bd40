import { useEffect, useEffectEvent, useState } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import type { NotificationItem } from "../../../cloud/notifications/centreState.ts";
import {
  attachNotificationWorkspace,
  updateNotificationPages,
} from "../../../cloud/notifications/openNotification.ts";
import { refreshReminders } from "../../../cloud/notifications/reminders/reminderService.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { followClock } from "../../../ui/clock.ts";
import { useScreen } from "../screenContext.ts";

const reminderPause = 800;

/** Notifications open their page here, and reminders follow what the pages say. */
export function NotificationPlace({ teamId }: { teamId: string | null }) {
  const { store, actions, pages, showToast } = useScreen();
  const { activeId, user } = useAccount();
  const userId = user?.id;
  const { syncState } = useWorkspaceStatus(store);
  /** What somebody has just written may be on its way here. */
  const isComing = teamId !== null && (syncState === "connecting" || syncState === "syncing");
  const [awaited, setAwaited] = useState<NotificationItem | null>(null);
  const openItem = useEffectEvent((item: NotificationItem) => {
    const { pageId, blockId, databaseId = "", rowId } = item;
    const rows = rowId ? indexDatabases(pages()).get(databaseId)?.block.rows : undefined;
    if (rowId && rows?.some(({ id }) => id === rowId)) actions.openRow(databaseId, rowId);
    else if (isComing && (rowId || !pages()[pageId])) setAwaited(item);
    else if (pages()[pageId]) actions.openPageAt(pageId, { blockId });
    else showToast("That page is no longer here.", "error");
  });
  useEffect(() => {
    if (!awaited || isComing) return;
    setAwaited(null);
    openItem(awaited);
  }, [awaited, isComing]);
  useEffect(
    () => attachNotificationWorkspace(activeId, teamId, pages(), (item) => openItem(item)),
    [activeId, teamId, pages],
  );

  useEffect(() => {
    let known: PageMap | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = () => {
      const now = store.settled?.pages;
      if (!now || now === known) return;
      known = now;
      updateNotificationPages(activeId, known);
      clearTimeout(timer);
      timer = setTimeout(refresh, reminderPause);
    };
    const refresh = () => refreshReminders(activeId, pages(), userId);
    follow();
    const stop = store.subscribe(follow);
    // On a journey the same words name another moment.
    const stopClock = followClock(refresh);
    return () => {
      stop();
      stopClock();
      clearTimeout(timer);
    };
  }, [activeId, store, pages, userId]);
  return null;
}
