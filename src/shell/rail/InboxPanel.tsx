/*
 * Shows the inbox button with its badge and, while open, a dialog anchored to that button with the
 * list inside. One hook supplies the items, and the unread count derived from them goes to both
 * the badge and the list, so the two agree. The open state lives here; the button toggles it, and
 * the menu and the list both close through it.
 */
import { Inbox } from "lucide-react";
import { useRef, useState } from "react";
import { useNotifications } from "../../cloud/notifications/shownNotifications.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { LateMenu } from "../../ui/menu/LateMenu.tsx";
import "./inboxPanel.css";

const InboxList = lazyPart(() => import("./InboxList.tsx").then((file) => file.InboxList));

/** The person's notifications, behind a button that counts the unread ones. */
export function InboxPanel() {
  const items = useNotifications();
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  // Derived on each render, so there is no second counter to keep in step. The drawn badge stops
  // at two digits: 99 shows as "99" and 150 as "99+", while the text for screen readers keeps the
  // exact number.
  const unread = items.filter((item) => !item.read).length;
  return (
    <span className="inbox">
      <IconButton
        ref={button}
        icon={Inbox}
        size={18}
        label="Inbox"
        aria-haspopup="dialog"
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
        <LateMenu
          anchorRef={button}
          className="inbox-panel"
          label="Inbox"
          role="dialog"
          onClose={() => setOpen(false)}
        >
          <InboxList items={items} unread={unread} onClose={() => setOpen(false)} />
        </LateMenu>
      )}
    </span>
  );
}
