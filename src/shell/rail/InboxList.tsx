/*
 * Draws the notifications it is given, with a filter, a button that marks them all as read and one
 * entry per notification. The filter is the one piece of state kept here; items and the unread
 * count come from the parent. Marking goes through the shared inbox module rather than a callback,
 * and the result comes back as new items from above. Opening an entry closes the panel that holds
 * the list.
 */
import { CheckCheck, Inbox, Mail, MailOpen } from "lucide-react";
import { useState } from "react";
import type { NotificationItem } from "../../cloud/notifications/centreState.ts";
import { InboxGlyph } from "../../cloud/notifications/InboxGlyph.tsx";
import { markNotificationsRead } from "../../cloud/notifications/inbox.ts";
import {
  notificationPlace,
  notificationTitle,
  timeAgo,
} from "../../cloud/notifications/notificationTexts.ts";
import { openNotification } from "../../cloud/notifications/openNotification.ts";
import { localize } from "../../i18n/localize.ts";
import { type ChoiceOption, SegmentedChoice } from "../../ui/fields/Choice.tsx";
import { IconButton } from "../../ui/IconButton.tsx";

type Filter = "all" | "unread";

const filters: readonly ChoiceOption<Filter>[] = [
  { value: "all", label: "All" },
  { value: "unread", label: "Unread" },
];

/** What the inbox holds, the newest first. */
export function InboxList({
  items,
  unread,
  onClose,
}: {
  items: readonly NotificationItem[];
  /**
   * Counted by the parent over the unfiltered items, so the filter does not change it. At zero the
   * button that marks everything is disabled.
   */
  unread: number;
  onClose(): void;
}) {
  const [filter, setFilter] = useState<Filter>("all");
  // Worked out on each render and not stored. With "unread" chosen, an entry therefore drops out
  // of the list once its item arrives as read. The order is that of items, as nothing is sorted
  // here.
  const shown = filter === "unread" ? items.filter((item) => !item.read) : items;
  return (
    <>
      <div className="inbox-head">
        <h2>Inbox</h2>
        <SegmentedChoice<Filter> label="Inbox" value={filter} options={filters} onChange={setFilter} />
        <IconButton
          icon={CheckCheck}
          label="Mark all as read"
          disabled={unread === 0}
          onClick={() => markNotificationsRead("all")}
        />
      </div>
      {shown.length > 0 && (
        <ul>
          {shown.map((item) => (
            <InboxEntry key={item.id} item={item} onClose={onClose} />
          ))}
        </ul>
      )}
      {shown.length === 0 && (
        <div className="inbox-empty">
          <Inbox size={22} aria-hidden="true" />
          <p>{filter === "unread" ? "You're all caught up." : "Nothing here yet."}</p>
          <p className="field-hint">
            Reminders, mentions and assignments show up here. Type @ in a page to add one.
          </p>
        </div>
      )}
    </>
  );
}

/**
 * One pattern per kind, with {0} standing for the place: a mention in "Plan" reads "in Plan",
 * while a reminder shows the place bare. A new kind of notification needs a pattern here as well.
 */
const placeTexts = { assign: "to {0}", mention: "in {0}", reminder: "{0}" };

function InboxEntry({ item, onClose }: { item: NotificationItem; onClose(): void }) {
  const place = notificationPlace(item);
  // The team is named on a line of its own unless the place already says it. With the team
  // "Design", the place "a page in Design" gives an empty string and no extra line, while the
  // place "Plan" keeps "Design".
  const teamName = item.teamName && !place.includes(item.teamName) ? item.teamName : "";
  // A read entry gets undefined, for which React leaves the attribute out. A plain false would be
  // written as data-unread="false", and a style that just asks for the attribute would still
  // match.
  return (
    <li className="inbox-entry" data-unread={!item.read || undefined}>
      <button
        type="button"
        className="inbox-open"
        onClick={() => {
          onClose();
          openNotification(item.id);
        }}
      >
        <InboxGlyph item={item} />
        <span className="inbox-text">
          <span className="inbox-line">
            <span className="inbox-title" translate="no">
              {notificationTitle(item)}
            </span>
            <span className="field-hint">{timeAgo(item.createdAt)}</span>
          </span>
          <span className="inbox-place" translate="no">
            {localize(placeTexts[item.kind], place)}
          </span>
          {item.kind === "reminder" && item.snippet && <span dir="auto">{item.snippet}</span>}
          {teamName && (
            <span className="field-hint" dir="auto">
              {teamName}
            </span>
          )}
        </span>
      </button>
      <IconButton
        icon={item.read ? Mail : MailOpen}
        label={item.read ? "Mark as unread" : "Mark as read"}
        onClick={() => markNotificationsRead([item.id], !item.read)}
      />
    </li>
  );
}
