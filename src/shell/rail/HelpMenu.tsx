import { Bug, CircleQuestionMark, LifeBuoy, MessageCircle, Ticket } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { openLink } from "../../api/links.ts";
import { hasServer } from "../../api/serverAddress.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { diagnosticsText } from "../../cloud/support/diagnostics.ts";
import type { SupportDialogProps } from "../../cloud/support/SupportDialog.tsx";
import { captureWindowPicture } from "../../cloud/support/screenshots.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import { bugMail, contactMail } from "./supportMails.ts";

const SupportDialog = lazyPart(() =>
  import("../../cloud/support/SupportDialog.tsx").then((file) => file.SupportDialog),
);
const SupportTicketsDialog = lazyPart(() =>
  import("../../cloud/support/SupportTicketsDialog.tsx").then((file) => file.SupportTicketsDialog),
);

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** The buttons at the end of the rail: what is wrong, settings, and help. */
export function HelpMenu({ children }: { children: ReactNode }) {
  const { user } = useAccount();
  const [isOpen, setOpen] = useState(false);
  const [request, setRequest] = useState<Omit<SupportDialogProps, "onClose"> | null>(null);
  const [areTicketsOpen, setTicketsOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const canWriteHere = user !== null && hasServer();

  const contact = (kind: "support" | "feedback", subject: string) => {
    setOpen(false);
    if (canWriteHere) setRequest({ kind });
    else void openLink(contactMail(subject, user?.email));
  };
  const reportBug = async () => {
    setOpen(false);
    if (!canWriteHere) {
      void openLink(bugMail(diagnosticsText(user ? "signed in" : "personal, on this device")));
      return;
    }
    // The menu must be gone from the picture.
    await nextFrame();
    await nextFrame();
    setRequest({ kind: "bug", screenshot: await captureWindowPicture() });
  };

  return (
    <>
      <IconButton
        icon={Bug}
        size={18}
        label="Report a bug"
        className="rail-bug"
        onClick={() => void reportBug()}
      />
      {children}
      <IconButton
        ref={button}
        icon={CircleQuestionMark}
        size={18}
        label="Help and feedback"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <FloatingMenu anchorRef={button} label="Help and feedback" onClose={() => setOpen(false)}>
          <MenuItem
            icon={LifeBuoy}
            label="Get support"
            onSelect={() => contact("support", "Ruvel support")}
          />
          <MenuItem
            icon={MessageCircle}
            label="Send feedback"
            onSelect={() => contact("feedback", "Ruvel feedback")}
          />
          <MenuItem icon={Bug} label="Report a bug" onSelect={() => void reportBug()} />
          {canWriteHere && (
            <MenuItem
              icon={Ticket}
              label="My tickets"
              onSelect={() => {
                setOpen(false);
                setTicketsOpen(true);
              }}
            />
          )}
        </FloatingMenu>
      )}
      {request && <SupportDialog {...request} onClose={() => setRequest(null)} />}
      {areTicketsOpen && <SupportTicketsDialog onClose={() => setTicketsOpen(false)} />}
    </>
  );
}
