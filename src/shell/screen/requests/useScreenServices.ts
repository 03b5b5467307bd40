/*
 * Connects the open workspace with what lies around it: keys, links, requests from other windows'
 * events, page history and the server. The hooks take the screen from the context and work side by
 * side. Those for the server are all called whatever the source is, and their effects do nothing
 * where the workspace has no copy there.
 */
import { useEffect, useEffectEvent } from "react";
import { setCloudWorkspaceLink } from "../../../exchange/cloudWorkspace.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { followEvent } from "../../../platform/windowEvents.ts";
import { useFileStore } from "../../../store/files/fileStoreContext.ts";
import { TeamFileStore } from "../../../store/files/teamFileStore.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { registerOpenWorkspace } from "../../../store/workspace/handOvers.ts";
import { useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import { type OpenScreen, useScreen, useSelectedPageId } from "../screenContext.ts";
import { usePageFates } from "./usePageFates.ts";
import { usePageHistory } from "./usePageHistory.ts";
import { usePageRequests } from "./usePageRequests.ts";
import { useScreenKeys } from "./useScreenKeys.ts";
import { useShareLinks } from "./useShareLinks.ts";

const calendarLinks = lazyCode(() => import("../../../exchange/calendar/calendarLinks.ts"), {
  isForLater: true,
});
const storageCleanup = lazyCode(() => import("../../../cloud/sync/storageCleanup.ts"), { isForLater: true });

/** Everything that reaches the open workspace from outside its panels, or that it tells others. */
export function useScreenServices(source: WorkspaceSource): void {
  const screen = useScreen();
  useScreenKeys(screen);
  usePageRequests(screen);
  useShareLinks(screen);
  useUndoRequests(screen);
  useCloudServices(source, screen);
  usePageFates(source, screen);
  usePageHistory(screen.store);
}

/** Undo from the bar above the phone's keyboard, and from the system's own menus. */
function useUndoRequests({ actions }: OpenScreen): void {
  useEffect(() => followEvent("norvi:undo", () => actions.undo()), [actions]);
}

/** A workspace with a copy on the server: who is where, and what the server may forget. */
function useCloudServices(source: WorkspaceSource, { store, workspace }: OpenScreen): void {
  const files = useFileStore();
  // A team's source is itself the connection to the server. A local one may carry such a
  // connection or none, and without it teamId is undefined and nothing is registered.
  const cloud = source.kind === "team" ? source : source.cloud;
  const teamId = cloud?.team.id;
  const { syncState } = useWorkspaceStatus(store);
  const isSynced = syncState === "synced";

  useEffect(() => {
    if (!teamId) return undefined;
    return registerOpenWorkspace({
      teamId,
      workspace,
      // Reads the store at the moment of the question. The status is no dependency of this effect,
      // so a value taken here would grow old.
      synced: () => store.status.syncState === "synced",
      // Callers get null unless the files in use are those of a team.
      files: () => (files instanceof TeamFileStore ? files : null),
      apply: (change) => void store.update(change, { by: "import" }),
      saveNow: store.saveNow,
      unsent: store.unsent,
    });
  }, [teamId, store, workspace, files]);

  const api = cloud?.api;
  const encrypted = cloud?.team.encrypted === true;
  useEffect(() => {
    if (!teamId || !api) return undefined;
    return setCloudWorkspaceLink({ teamId, encrypted, api });
  }, [teamId, encrypted, api]);
  // Calendar feeds of an encrypted workspace are refreshed from this device, first at once and
  // then whenever the pages change.
  useEffect(() => {
    if (!encrypted) return undefined;
    let known: PageMap | undefined;
    const refresh = () => {
      const pages = store.settled?.pages;
      // The store also reports changes that leave the pages alone. The same object means the same
      // pages, so those reports end here.
      if (!pages || pages === known) return;
      known = pages;
      // Without the code, the next change brings another try.
      calendarLinks.fetch().then(
        (links) => links.scheduleCalendarFeedRefresh(pages),
        () => {},
      );
    };
    const refreshAll = () => {
      // Forgetting the known pages makes the refresh run again for unchanged ones, since an
      // earlier try may have failed offline.
      known = undefined;
      refresh();
    };
    refresh();
    const stop = store.subscribe(refresh);
    window.addEventListener("online", refreshAll);
    return () => {
      stop();
      window.removeEventListener("online", refreshAll);
    };
  }, [encrypted, store]);

  // As an effect event it sees the newest cloud without making it a dependency: the cleanup is
  // asked for when the state turns to synced, not when the source object is a new one.
  const cleanUp = useEffectEvent(() => {
    if (!cloud) return;
    // Without a connection the next day brings another try.
    storageCleanup.fetch().then(
      ({ cleanUpStorageDaily }) => cleanUpStorageDaily(cloud.api, cloud.team),
      () => {},
    );
  });
  useEffect(() => {
    if (isSynced) cleanUp();
  }, [isSynced]);

  const pageId = useSelectedPageId();
  const isTeam = source.kind === "team";
  useEffect(() => {
    // Only teams are told who is on which page. With no page selected they are told null, so that
    // the last one does not linger.
    if (isTeam) store.setPresencePage(pageId || null);
  }, [isTeam, pageId, store]);
}
