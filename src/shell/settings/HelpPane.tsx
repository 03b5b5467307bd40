/*
 * Offers the guide, support and sales entries that fit the current situation. The guide needs a
 * server; the support chat and the ticket list need a server and a signed-in user, and without
 * both a single mail entry takes their place. Sales goes by mail in either case. One state value
 * names the open dialog, so the two dialogs never show together.
 */
import { BookOpen, Mail, MessageCircle, Ticket } from "lucide-react";
import { useState } from "react";
import { openLink } from "../../api/links.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { SupportDialog } from "../../cloud/support/SupportDialog.tsx";
import { SupportTicketsDialog } from "../../cloud/support/SupportTicketsDialog.tsx";
import { hasServer } from "../../platform/serverAddress.ts";
import { guideUrl } from "../rail/guideUrl.ts";
import { salesAddress, supportAddress } from "../rail/supportMails.ts";
import { SettingsAction } from "./SettingsAction.tsx";

/**
 * Hands a mailto link to openLink and drops the result, so callers get no word of a failure.
 */
const writeTo = (address: string) => void openLink(`mailto:${address}`);

/** The ways to the guide and to the people behind the product. */
export function HelpPane() {
  // Either condition alone is not enough: a signed-in user without a server still gets the mail
  // entry.
  const canWriteHere = useAccount().user !== null && hasServer();
  // A dialog is mounted only while it is named here, so closing it with null also discards
  // whatever state it kept itself.
  const [open, setOpen] = useState<"support" | "tickets" | null>(null);
  const close = () => setOpen(null);
  return (
    <section className="settings-content">
      <h2>Help & support</h2>
      <div className="settings-actions">
        {hasServer() && (
          <SettingsAction
            icon={BookOpen}
            label="User guide"
            hint="How to use every feature, with pictures"
            onRun={() => void openLink(guideUrl())}
          />
        )}
        {canWriteHere ? (
          <>
            <SettingsAction
              icon={MessageCircle}
              label="Support"
              hint="Chat with our assistant, or a person from the Ruvel team"
              onRun={() => setOpen("support")}
            />
            <SettingsAction
              icon={Ticket}
              label="My tickets"
              hint="Your requests by number, with every answer"
              onRun={() => setOpen("tickets")}
            />
          </>
        ) : (
          <SettingsAction
            icon={Mail}
            label="Support"
            hint={supportAddress}
            isAddress
            onRun={() => writeTo(supportAddress)}
          />
        )}
        <SettingsAction
          icon={Mail}
          label="Sales"
          hint={salesAddress}
          isAddress
          onRun={() => writeTo(salesAddress)}
        />
      </div>
      {open === "support" && <SupportDialog kind="support" onClose={close} />}
      {open === "tickets" && <SupportTicketsDialog onClose={close} />}
    </section>
  );
}
