/*
 * Ties the notification service to the signed-in person and routes an opened notification to its
 * workspace, to a shared page or to an error message. The list of known workspaces feeds both the
 * start of the service and the upkeep of reminders.
 */
import { useEffect, useEffectEvent, useMemo } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { workspaceIds } from "../../cloud/account/accountStorage.ts";
import type { NotificationItem } from "../../cloud/notifications/centreState.ts";
import { startNotificationService } from "../../cloud/notifications/notificationService.ts";
import { keepRemindersOf } from "../../cloud/notifications/reminders/reminderService.ts";
import { openSharedPage } from "../../exchange/sharing/shareLinks.ts";

/** Keeps the person's notifications running for as long as it is there; it shows nothing itself. */
export function NotificationService({ userId }: { userId: string }) {
  const { api, teams, spaces, offline, switchTo, notify } = useAccount();
  // Offline with no teams loaded, any workspace counts as theirs and is switched to. Otherwise an
  // unknown one opens as a shared page, except for reminders, which end in the message.
  const open = useEffectEvent((workspaceId: string, { kind, pageId }: NotificationItem): boolean => {
    // While the server is away, its workspaces may not be known.
    const isTheirs = workspaceIds({ teams, spaces }).includes(workspaceId) || (offline && teams.length === 0);
    if (isTheirs) switchTo(workspaceId);
    else if (kind !== "reminder") openSharedPage({ teamId: workspaceId, pageId });
    else notify("That page is in a workspace you're not in.", "error");
    return isTheirs;
  });
  // Undefined means "not known", unlike an empty list: while offline the reminders are left alone.
  const known = useMemo(
    () => (offline ? undefined : workspaceIds({ teams, spaces })),
    [teams, spaces, offline],
  );
  // Read through an effect event, so that a change of teams does not restart the service.
  const atStart = useEffectEvent(() => known);
  useEffect(
    () => startNotificationService(userId, api, (id, item) => open(id, item), atStart()),
    [userId, api],
  );
  useEffect(() => {
    if (known) keepRemindersOf(known);
  }, [known]);
  return null;
}
