/*
 * While the open notes are local or belong to an encrypted team, this loads the code that follows
 * such notes and hands it the store, the account and the ids. The settled notes are taken before
 * loading begins and go along as the starting point. Without a user or settled notes nothing is
 * loaded.
 */
import { useEffect } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { OpenScreen } from "../screenContext.ts";

const pageFates = lazyCode(() => import("../../../exchange/sharing/pageFates.ts"), { isForLater: true });

/** Has the server told what becomes of published pages in notes that it cannot read. */
export function usePageFates(source: WorkspaceSource, { store }: OpenScreen): void {
  const { api, user, activeSpace } = useAccount();
  const spaceId = activeSpace?.id;
  const userId = user?.id;
  const cloud = source.kind === "team" ? source : source.cloud;
  const teamId = cloud?.team.id;
  const isPrivate = source.kind === "local" || source.team.encrypted;
  const owner = source.kind === "local" ? source.owner : source.team.id;

  useEffect(() => {
    const first = store.settled;
    if (!isPrivate || !userId || !first) return undefined;
    let isOpen = true;
    let end = () => {};
    // Both questions are functions because the follower asks them long after this effect ran, and
    // the store's status changes meanwhile.
    const isJoined = () => source.kind === "team" || store.status.cloudActive;
    const isBehind = () => teamId !== undefined && store.status.syncState !== "synced";
    pageFates.fetch().then(
      ({ followPrivateNotes }) => {
        if (isOpen)
          end = followPrivateNotes(store, { api, userId, owner, teamId, spaceId, isBehind, isJoined }, first);
      },
      // Without the code, the next start tells.
      () => {},
    );
    // Leaving while the code still loads must keep it from starting, which isOpen sees to; once it
    // has started, end stops it.
    return () => {
      isOpen = false;
      end();
    };
  }, [api, userId, isPrivate, owner, teamId, spaceId, source.kind, store]);
}
