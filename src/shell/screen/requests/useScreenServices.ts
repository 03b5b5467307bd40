import { useEffect, useEffectEvent } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import type { NotificationItem } from "../../../cloud/notifications/centreState.ts";
import {
  attachNotificationWorkspace,
  updateNotificationPages,
} from "../../../cloud/notifications/openNotification.ts";
import { refreshReminders } from "../../../cloud/notifications/reminders/reminderService.ts";
import { cleanUpStorageDaily } from "../../../cloud/sync/storageCleanup.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { useFileStore } from "../../../store/files/fileStoreContext.ts";
import { TeamFileStore } from "../../../store/files/teamFileStore.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { registerOpenWorkspace } from "../../../store/workspace/handOvers.ts";
import { useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { type OpenScreen, useScreen, useScreenState } from "../screenContext.ts";
import { usePageRequests } from "./usePageRequests.ts";
import { useScreenKeys } from "./useScreenKeys.ts";

const reminderPause = 800;

/** Everything that reaches the open workspace from outside its panels, or that it tells others. */
export function useScreenServices(source: WorkspaceSource): void {
  const screen = useScreen();
  useScreenKeys(screen);
  usePageRequests(screen);
  useUndoRequests(screen);
  useNotificationPlace(source, screen);
  useCloudServices(source, screen);
}

/** Undo from the bar above the phone's keyboard, and from the system's own menus. */
function useUndoRequests({ actions }: OpenScreen): void {
  useEffect(() => {
    window.addEventListener("norvi:undo", actions.undo);
    return () => window.removeEventListener("norvi:undo", actions.undo);
  }, [actions]);
}

/** Notifications open their page here, and reminders follow what the pages say. */
function useNotificationPlace(
  source: WorkspaceSource,
  { store, actions, pages, showToast }: OpenScreen,
): void {
  const { activeId, user } = useAccount();
  const userId = user?.id;
  const teamId = source.kind === "team" ? source.team.id : null;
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
}

/** A workspace with a copy on the server: who is where, and what the server may forget. */
function useCloudServices(source: WorkspaceSource, { store, workspace }: OpenScreen): void {
  const files = useFileStore();
  const cloud = source.kind === "team" ? source : source.cloud;
  const teamId = cloud?.team.id;
  const { syncState } = useWorkspaceStatus(store);
  const isSynced = syncState === "synced";

  useEffect(() => {
    if (!teamId) return undefined;
    return registerOpenWorkspace({
      teamId,
      workspace,
      synced: () => store.status.syncState === "synced",
      files: () => (files instanceof TeamFileStore ? files : null),
      apply: (change) => store.update(change),
    });
  }, [teamId, store, workspace, files]);

  const cleanUp = useEffectEvent(() => {
    if (cloud) void cleanUpStorageDaily(cloud.api, cloud.team);
  });
  useEffect(() => {
    if (isSynced) cleanUp();
  }, [isSynced]);

  const pageId = useScreenState((state) => state.navigation.pageId);
  const isTeam = source.kind === "team";
  useEffect(() => {
    if (isTeam) store.setPresencePage(pageId || null);
  }, [isTeam, pageId, store]);
}
