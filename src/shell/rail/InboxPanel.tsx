import { CheckCheck, Inbox, Mail, MailOpen } from "lucide-react";
import { useRef, useState } from "react";
import type { NotificationItem } from "../../cloud/notifications/centreState.ts";
import { InboxGlyph } from "../../cloud/notifications/InboxGlyph.tsx";
import { markNotificationsRead, useNotifications } from "../../cloud/notifications/inbox.ts";
import {
  notificationPlace,
  notificationTitle,
  timeAgo,
} from "../../cloud/notifications/notificationTexts.ts";
import { openNotification } from "../../cloud/notifications/openNotification.ts";
import { localize } from "../../i18n/localize.ts";
import { type ChoiceOption, SegmentedChoice } from "../../ui/fields/Choice.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import "./inboxPanel.css";

type Filter = "all" | "unread";

const filters: readonly ChoiceOption<Filter>[] = [
  { value: "all", label: "All" },
  { value: "unread", label: "Unread" },
];

/** The person's notifications, behind a button that counts the unread ones. */
export function InboxPanel() {
  const items = useNotifications();
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const unread = items.filter((item) => !item.read).length;
  return (
    <span className="inbox">
      <IconButton
        ref={button}
        icon={Inbox}
        size={18}
        label="Inbox"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {unread > 0 && (
        <span className="inbox-badge">
          <span aria-hidden="true">{unread > 99 ? "99+" : unread}</span>
          <span className="only-read-aloud">{`${unread} unread`}</span>
        </span>
      )}
      {isOpen && (
        <FloatingMenu anchorRef={button} className="inbox-panel" label="Inbox" onClose={() => setOpen(false)}>
          <InboxList items={items} unread={unread} onClose={() => setOpen(false)} />
        </FloatingMenu>
      )}
    </span>
  );
}

function InboxList({
  items,
  unread,
  onClose,
}: {
  items: readonly NotificationItem[];
  unread: number;
  onClose(): void;
}) {
  const [filter, setFilter] = useState<Filter>("all");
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
      {shown.map((item) => (
        <InboxEntry key={item.id} item={item} onClose={onClose} />
      ))}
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

const placeWords = { assign: "to ", mention: "in ", reminder: "" };

function InboxEntry({ item, onClose }: { item: NotificationItem; onClose(): void }) {
  const place = notificationPlace(item);
  const teamName = item.teamName && !place.includes(item.teamName) ? item.teamName : "";
  return (
    <div className="inbox-entry" data-unread={!item.read || undefined}>
      <button
        type="button"
        role="menuitem"
        className="inbox-open"
        onClick={() => {
          onClose();
          openNotification(item.id);
        }}
      >
        <InboxGlyph item={item} />
        <span className="inbox-text">
          <span className="inbox-line">
            <span className="inbox-title">{localize(notificationTitle(item))}</span>
            <span className="field-hint">{timeAgo(item.createdAt)}</span>
          </span>
          <span className="inbox-place">{`${placeWords[item.kind]}${place}`}</span>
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
    </div>
  );
}
