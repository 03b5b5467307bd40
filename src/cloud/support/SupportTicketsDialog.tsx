/*
 * Shows the person's tickets in one dialog with two views: the list, and a single ticket with its
 * messages and a reply box. Which one is drawn depends on whether a ticket is held in state. The
 * list is fetched on opening and a ticket when its line is pressed; a sent reply fetches both
 * again, so the server's answer is what appears. Every request runs through one helper that turns
 * a failure into the error line that both views share.
 */
import { ChevronLeft } from "lucide-react";
import { useEffect, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import { errorText } from "../../api/apiError.ts";
import type { Ticket, TicketMessage } from "../../api/contract/records.ts";
import { localize } from "../../i18n/localize.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextArea } from "../../ui/fields/TextField.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import "./support.css";
import { useSupport } from "./useSupport.ts";

/** Tickets of the list carry no messages. */
type TicketLine = Pick<Ticket, "id" | "subject" | "status">;

/**
 * Worded from the person's side: "open" means that support has to act, while "waiting" means that
 * an answer is there for the person to read. A new status in the contract fails to compile until
 * it has a label here.
 */
export const ticketStatusLabels: Record<Ticket["status"], string> = {
  open: "Waiting for Ruvel",
  waiting: "Answered",
  solved: "Solved",
};

/**
 * Any author other than the customer or the assistant is taken for a human operator. When the
 * operator's name is missing or empty, "Ruvel" stands in for it.
 */
function authorLabel({ author, operator }: TicketMessage): string {
  if (author === "customer") return "You";
  return author === "assistant" ? "Support assistant" : `${operator || "Ruvel"}, Ruvel support`;
}

/** Bug reports are sent without a subject. */
const subjectOf = ({ subject }: TicketLine) => subject || localize("No subject");

/** The person's tickets, each with the whole exchange and a box to write on. */
export function SupportTicketsDialog({ onClose }: { onClose(): void }) {
  const { api, answerNote } = useSupport();
  // Null means not loaded yet, and an empty array means that there are no tickets. The first shows
  // a spinner, the second a note.
  const [tickets, setTickets] = useState<readonly TicketLine[] | null>(null);
  // Doubles as the choice of view: null draws the list.
  const [ticket, setTicket] = useState<Ticket | null>(null);
  const [reply, setReply] = useState("");
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");

  // Lets failures through to the caller, as loadTicket does, so both have to run inside attempt.
  const loadList = async () => {
    const answer = (await api.get("/api/support/tickets")) as { tickets: TicketLine[] };
    setTickets(answer.tickets);
  };
  // The whole ticket has to be fetched because the lines of the list have no messages. The view
  // changes only when the answer is in; until then, and after a failure, the list stays.
  const loadTicket = async (id: string) => {
    const answer = (await api.get(apiPath`/api/support/tickets/${id}`)) as { ticket: Ticket };
    setTicket(answer.ticket);
  };
  // Never rejects: a failure ends up in the error state. Callers can therefore drop the promise,
  // and sendReply can reset its busy flag without a finally. Each attempt first wipes the error of
  // the one before.
  const attempt = async (work: () => Promise<void>, otherwise: string) => {
    setError("");
    try {
      await work();
    } catch (failure) {
      setError(errorText(failure, otherwise));
    }
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is loaded once, on opening
  useEffect(() => void attempt(loadList, "Could not load your tickets"), []);

  // The order matters. The box is emptied only after the server took the reply, so a failed post
  // keeps the text for another try. It is emptied before the reloads, so a failed reload doesn't
  // leave text there that was already sent. The ticket is read again to show the new message, and
  // the list so that its status is current when the person goes back.
  const sendReply = async (id: string) => {
    setBusy(true);
    await attempt(async () => {
      await api.post(apiPath`/api/support/tickets/${id}/reply`, { message: reply });
      setReply("");
      await loadTicket(id);
      await loadList();
    }, "Could not send your message");
    setBusy(false);
  };

  // Made once for both views. An empty error string draws nothing.
  const errorLine = error && (
    <p role="alert" className="form-error">
      {error}
    </p>
  );

  // Stands below all the hooks, because React needs them to run in the same order on every
  // drawing. After this branch the ticket is known to be present.
  if (!ticket) {
    return (
      <Dialog kicker="Support" title="My tickets" onClose={onClose} width={520}>
        {errorLine}
        {!tickets && !error && <Spinner />}
        {tickets?.length === 0 && (
          <p className="form-note">
            No tickets yet. When you write to us from Get support, Send feedback or Report a bug, it is listed
            here with its number.
          </p>
        )}
        {tickets && tickets.length > 0 && (
          <ul className="ticket-list">
            {tickets.map((line) => (
              <li key={line.id}>
                <button
                  type="button"
                  className="ticket-line"
                  onClick={() => void attempt(() => loadTicket(line.id), "Could not open that ticket")}
                >
                  <span className="ticket-number" translate="no">{`#${line.id}`}</span>
                  <span className="ticket-subject" dir="auto">
                    {subjectOf(line)}
                  </span>
                  <TicketStatus status={line.status} />
                </button>
              </li>
            ))}
          </ul>
        )}
      </Dialog>
    );
  }

  // An undefined locale means the default one of the browser, so the date follows the person's
  // system and not a fixed format.
  const openedOn = new Date(ticket.createdAt).toLocaleDateString(undefined, { dateStyle: "medium" });
  return (
    <Dialog
      kicker={`Ticket #${ticket.id}`}
      title={subjectOf(ticket)}
      hasOwnTitle
      onClose={onClose}
      width={520}
      footer={
        <>
          <p className="support-answer field-hint">{answerNote}</p>
          <Button
            variant="primary"
            busy={busy}
            disabled={reply.trim() === ""}
            onClick={() => void sendReply(ticket.id)}
          >
            Send
          </Button>
        </>
      }
    >
      <div className="ticket-head">
        <Button
          variant="quiet"
          icon={BackIcon}
          onClick={() => {
            // The list is still in state, so going back needs no request. The error has to go as
            // well, or a failed reply would still be shown above the list.
            setTicket(null);
            setError("");
          }}
        >
          All tickets
        </Button>
        <TicketStatus status={ticket.status} />
        <span className="field-hint">{`Opened ${openedOn}`}</span>
      </div>
      <ol className="ticket-messages">
        {ticket.messages.map((message) => (
          <li key={message.id} data-author={message.author}>
            <p className="field-hint">{authorLabel(message)}</p>
            <p className="ticket-body" dir="auto">
              {message.body}
            </p>
          </li>
        ))}
      </ol>
      <TextArea
        aria-label="Add to this ticket"
        placeholder={
          ticket.status === "solved"
            ? "Still need help? Write here to reopen this ticket"
            : "Add to this ticket"
        }
        rows={3}
        maxLength={8000}
        value={reply}
        onChange={(event) => setReply(event.target.value)}
      />
      {errorLine}
    </Dialog>
  );
}

/**
 * The raw status goes into data-status, while the person reads the label.
 */
function TicketStatus({ status }: { status: Ticket["status"] }) {
  return (
    <span className="ticket-status" data-status={status}>
      {ticketStatusLabels[status]}
    </span>
  );
}

/**
 * Button takes its icon as a component, not as an element, so the extra class needs this wrapper.
 */
function BackIcon({ size }: { size?: number }) {
  return <ChevronLeft size={size} className="points-along" />;
}
