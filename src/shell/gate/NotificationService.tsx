import { useEffect } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { startNotificationService } from "../../cloud/notifications/notificationService.ts";

/** Keeps the person's notifications running for as long as it is there; it shows nothing itself. */
export function NotificationService({ userId }: { userId: string }) {
  const { api, switchTo } = useAccount();
  useEffect(() => startNotificationService(userId, api, switchTo), [userId, api, switchTo]);
  return null;
}
