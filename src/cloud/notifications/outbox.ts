import { apiPath } from "../../api/apiClient.ts";
import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { NotificationRequest } from "../../api/contract/records.ts";
import { seesOtherWorkspace } from "../../model/people.ts";
import type { OutboxEntry } from "./centreState.ts";
import { changeState, currentInbox, type Inbox } from "./inbox.ts";
import { attachedWorkspace } from "./openNotification.ts";

/** Tells members of the open team workspace that they were mentioned or assigned, now or once online. */
export function queueMentionNotification(request: NotificationRequest): void {
  const inbox = currentInbox();
  const teamId = attachedWorkspace()?.teamId;
  const userIds = request.userIds.filter((id) => id && id !== inbox?.userId);
  // The open workspace does not have the page that others share.
  if (!teamId || userIds.length === 0 || seesOtherWorkspace()) return;
  changeState((state) => ({ ...state, outbox: [...state.outbox, { ...request, userIds, teamId }] }));
  void sendNotificationOutbox();
}

let sendingInbox: Inbox | null = null;

/** Sends what waits, one entry after the other; a call while another one runs leaves the work to it. */
export async function sendNotificationOutbox(): Promise<void> {
  const inbox = currentInbox();
  if (!inbox || sendingInbox === inbox) return;
  sendingInbox = inbox;
  try {
    while (currentInbox() === inbox && inbox.api.token) {
      const entry = inbox.state.outbox[0];
      if (!entry || !(await deliver(inbox, entry)) || currentInbox() !== inbox) return;
      changeState((state) => {
        const index = state.outbox.findIndex(
          ({ key, teamId }) => key === entry.key && teamId === entry.teamId,
        );
        return index === -1 ? state : { ...state, outbox: state.outbox.toSpliced(index, 1) };
      });
    }
  } finally {
    if (sendingInbox === inbox) sendingInbox = null;
  }
}

/** Whether an entry is done with: taken by the server, or refused for good. */
async function deliver(inbox: Inbox, { teamId, ...request }: OutboxEntry): Promise<boolean> {
  try {
    await inbox.api.post(apiPath`/api/teams/${teamId}/notifications`, request, { quiet: true });
    return true;
  } catch (error) {
    const mayWorkLater =
      isOfflineError(error) || (error instanceof ApiError && [401, 429].includes(error.status));
    return !mayWorkLater;
  }
}
