/*
 * Shows a bell for reminders and the actor's avatar for other kinds, with a small badge on
 * assignments.
 */
import { Bell, UserCheck } from "lucide-react";
import { Avatar } from "../../ui/Avatar.tsx";
import type { NotificationItem } from "./centreState.ts";
import "./inboxGlyph.css";

/** The picture of an inbox line: a bell, or who did it. */
export function InboxGlyph({ item }: { item: NotificationItem }) {
  if (item.kind === "reminder") {
    return (
      <span className="inbox-glyph inbox-glyph-bell" aria-hidden="true">
        <Bell size={15} />
      </span>
    );
  }
  // Without an actor id the item's own id is used; an empty name is replaced as well as an absent
  // one.
  return (
    <span className="inbox-glyph" aria-hidden="true">
      <Avatar id={item.actorId ?? item.id} name={item.actorName || "Someone"} size={26} />
      {item.kind === "assign" && (
        <span className="inbox-glyph-badge">
          <UserCheck size={10} />
        </span>
      )}
    </span>
  );
}
