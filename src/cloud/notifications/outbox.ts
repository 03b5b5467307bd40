import { apiPath } from "../../api/apiClient.ts";
import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { NotificationRequest } from "../../api/contract/records.ts";
import { seesOtherWorkspace } from "../../model/people.ts";
import type { OutboxEntry } from "./centreState.ts";
import { changeState, currentInbox, type Inbox } from "./inbox.ts";
import { attachedWorkspace } from "./openNotification.ts";
import { isTakenBack, leavesTrace } from "./takenBack.ts";

/** A mention that is undone at once reaches nobody. */
const timeForSecondThoughts = 5000;

/** Tells members of the open team workspace that they were mentioned or assigned, now or once online. */
export function queueMentionNotification(request: NotificationRequest): void {
  const inbox = currentInbox();
  const teamId = attachedWorkspace()?.teamId;
  const userIds = request.userIds.filter((id) => id && id !== inbox?.userId);
  // The open workspace does not have the page that others share.
  if (!teamId || userIds.length === 0 || seesOtherWorkspace()) return;
  const entry = { ...request, userIds, teamId };
  const waits = leavesTrace(entry);
  const made = waits ? { ...entry, madeAt: Date.now() } : entry;
  changeState((state) => ({ ...state, outbox: [...state.outbox, made] }));
  if (waits) setTimeout(() => void sendNotificationOutbox(), timeForSecondThoughts + 100);
  else void sendNotificationOutbox();
}

/** Whatever the clock was set to meanwhile. */
const isRipe = ({ madeAt = 0 }: OutboxEntry) => Math.abs(Date.now() - madeAt) >= timeForSecondThoughts;

function isGone(entry: OutboxEntry): boolean {
  const workspace = attachedWorkspace();
  return workspace?.teamId === entry.teamId && isTakenBack(workspace.pages, entry);
}

let sendingInbox: Inbox | null = null;

/**
 * Sends what waits, one entry after the other; a call while another one runs leaves the work to it. When the
 * person is leaving, there is no time left for second thoughts.
 */
export async function sendNotificationOutbox({ isLeaving = false } = {}): Promise<void> {
  const inbox = currentInbox();
  if (!inbox || sendingInbox === inbox) return;
  sendingInbox = inbox;
  try {
    while (currentInbox() === inbox && inbox.api.token) {
      const entry = inbox.state.outbox.find((one) => isLeaving || isRipe(one));
      if (!entry || !(isGone(entry) || (await deliver(inbox, entry))) || currentInbox() !== inbox) return;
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
async function deliver(inbox: Inbox, { teamId, madeAt, ...request }: OutboxEntry): Promise<boolean> {
  try {
    const path = apiPath`/api/teams/${teamId}/notifications`;
    await inbox.api.post(path, request, { quiet: true, keepalive: true });
    return true;
  } catch (error) {
    const mayWorkLater =
      isOfflineError(error) || (error instanceof ApiError && [401, 429].includes(error.status));
    return !mayWorkLater;
  }
}
