import type { ServerNotification } from "../../api/contract/records.ts";
import { serverItem } from "./centreState.ts";
import { changeState, currentInbox, type Inbox } from "./inbox.ts";
import { mostAnnounced, toastNotification } from "./showNotification.ts";

/** Fetches mentions and assignments, and announces those that this device has not seen yet. */
export async function fetchServerNotifications(): Promise<void> {
  const inbox = currentInbox();
  if (!inbox) return;
  const listed = await listOf(inbox);
  if (!listed || currentInbox() !== inbox) return;

  const items = listed.map(serverItem);
  const announced = new Set(inbox.state.toasted);
  const unseen = items.filter((item) => !announced.has(item.id));
  inbox.serverItems = items;
  changeState((state) => {
    const known = new Set(state.toasted);
    const added = items.flatMap((item) => (known.has(item.id) ? [] : [item.id]));
    return added.length > 0 ? { ...state, toasted: [...state.toasted, ...added] } : state;
  });
  if (inbox.serverDelivers) return;
  for (const item of unseen.filter((one) => !one.read).slice(0, mostAnnounced)) toastNotification(item);
}

/** The server's list, asked again when something was marked read meanwhile; null when it cannot be had. */
async function listOf(inbox: Inbox): Promise<ServerNotification[] | null> {
  for (;;) {
    const { marking } = inbox;
    await marking;
    if (!inbox.api.token) return null;
    try {
      // Not quietly: where all notes are private nothing else tells that the person was signed out.
      const answer = await inbox.api.get("/api/notifications");
      if (inbox.marking !== marking) continue;
      return (answer as { notifications?: ServerNotification[] }).notifications ?? [];
    } catch {
      // The last list stays; the next minute brings another try.
      return null;
    }
  }
}
