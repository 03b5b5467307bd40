import { BookOpen, Bug, LifeBuoy, MessageCircle, Ticket } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { openLink } from "../../api/links.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { diagnosticsText } from "../../cloud/support/diagnostics.ts";
import { SupportDialog } from "../../cloud/support/SupportDialog.tsx";
import { SupportTicketsDialog } from "../../cloud/support/SupportTicketsDialog.tsx";
import { captureWindowPicture } from "../../cloud/support/screenshots.ts";
import { hasServer } from "../../platform/serverAddress.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import { guideUrl } from "./guideUrl.ts";
import { bugMail, contactMail } from "./supportMails.ts";

/** What a person asks for: the choice first, or one thing of it. */
export type HelpWish = "menu" | "support" | "feedback" | "bug" | "tickets";

interface HelpDeskProps {
  wish: HelpWish;
  anchorRef: RefObject<HTMLElement | null>;
  /** Asks for something else, or for nothing more. */
  onWish(wish: HelpWish | null): void;
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Leads to the people behind the product: here when they can be reached, else by mail. */
export function HelpDesk({ wish, anchorRef, onWish }: HelpDeskProps) {
  const canWriteHere = useAccount().user !== null && hasServer();
  const close = () => onWish(null);
  if (wish === "tickets") return <SupportTicketsDialog onClose={close} />;
  if (wish !== "menu") {
    if (!canWriteHere) return <MailRequest kind={wish} onClose={close} />;
    return wish === "bug" ? <BugReport onClose={close} /> : <SupportDialog kind={wish} onClose={close} />;
  }
  return (
    <FloatingMenu anchorRef={anchorRef} label="Help and feedback" onClose={close}>
      {hasServer() && (
        <MenuItem icon={BookOpen} label="User guide" onSelect={() => void openLink(guideUrl())} />
      )}
      <MenuItem icon={LifeBuoy} label="Get support" onSelect={() => onWish("support")} />
      <MenuItem icon={MessageCircle} label="Send feedback" onSelect={() => onWish("feedback")} />
      <MenuItem icon={Bug} label="Report a bug" onSelect={() => onWish("bug")} />
      {canWriteHere && <MenuItem icon={Ticket} label="My tickets" onSelect={() => onWish("tickets")} />}
    </FloatingMenu>
  );
}

function BugReport({ onClose }: { onClose(): void }) {
  const [screenshot, setScreenshot] = useState<string | null>();
  useEffect(() => {
    // The menu must be gone from the picture.
    void nextFrame().then(nextFrame).then(captureWindowPicture).then(setScreenshot);
  }, []);
  return screenshot === undefined ? null : (
    <SupportDialog kind="bug" screenshot={screenshot} onClose={onClose} />
  );
}

const mailSubjects = { support: "Ruvel support", feedback: "Ruvel feedback" };

function MailRequest({ kind, onClose }: { kind: "support" | "feedback" | "bug"; onClose(): void }) {
  const { user } = useAccount();
  const send = useEffectEvent(() => {
    const place = user ? "signed in" : "personal, on this device";
    void openLink(
      kind === "bug" ? bugMail(diagnosticsText(place)) : contactMail(mailSubjects[kind], user?.email),
    );
    onClose();
  });
  useEffect(() => send(), []);
  return null;
}
