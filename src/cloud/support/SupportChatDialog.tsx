/*
 * Runs a chat in which the whole conversation is sent with each question, and offers a way to a
 * person. A question goes through send, which adds it to the messages, posts them and adds the
 * reply; askPerson turns the same messages into a ticket. Both use one busy flag and one error
 * line, and the chat id from the server ties later requests to the same chat. Where no chat is
 * possible or nothing has been asked yet, the dialog gives way to a form through onForm.
 */
import { SendHorizontal } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { ApiError, errorText } from "../../api/apiError.ts";
import { appVersion } from "../../platform/appVersion.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextArea } from "../../ui/fields/TextField.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import "./support.css";
import { type ChatMessage, chatSubject, handOverMessage } from "./supportMessages.ts";
import { type SentTicket, useSupport } from "./useSupport.ts";

interface ChatAnswer {
  chatId: string;
  reply: string;
  /** The assistant offers a person. */
  handoff: boolean;
}

/** A chat with the support assistant, which can hand over to a person. */
export function SupportChatDialog({
  onForm,
  onClose,
}: {
  /** Goes on with a form that begins with this text. */
  onForm(draft: string): void;
  onClose(): void;
}) {
  const { api, notify, email, teamId } = useSupport();
  const [messages, setMessages] = useState<readonly ChatMessage[]>([]);
  const [input, setInput] = useState("");
  // Null until the server has named the chat. It is sent along with the next question and with a
  // ticket.
  const [chatId, setChatId] = useState<string | null>(null);
  const [offersPerson, setOffersPerson] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  // An empty element after the last message, there to be scrolled to.
  const end = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever joins the chat is scrolled to
  useEffect(() => {
    end.current?.scrollIntoView({ block: "end" });
  }, [messages, busy, offersPerson]);

  const send = async () => {
    const content = input.trim();
    // The Enter key gets here without passing the disabled button, so empty text and a running
    // request have to be stopped here as well.
    if (!content || busy) return;
    // Kept in a variable because messages still holds the old list until the next render. The
    // request and the reply below both build on this one.
    const asked: ChatMessage[] = [...messages, { role: "user", content }];
    setMessages(asked);
    setInput("");
    setBusy(true);
    setError("");
    try {
      const body = { messages: asked, chatId, appVersion, teamId };
      const answer = (await api.post("/api/support/chat", body)) as ChatAnswer;
      setChatId(answer.chatId);
      setMessages([...asked, { role: "assistant", content: answer.reply }]);
      // Is turned on and not off again, so the offer stays for the rest of the chat once it has
      // been made.
      if (answer.handoff) setOffersPerson(true);
    } catch (failure) {
      // With the chat turned off on the server, the question just typed becomes the draft of the
      // form, so it need not be written again. The finally block still runs.
      if (failure instanceof ApiError && failure.code === "support_chat_off") return onForm(content);
      // A failed answer can still name the chat. Keeping the id lets the next try or a ticket
      // refer to it.
      if (failure instanceof ApiError && typeof failure.data.chatId === "string") {
        setChatId(failure.data.chatId);
      }
      setError(errorText(failure, "Could not reach the support assistant"));
      // A failure offers a person too. The question stays in the list, so it is sent again as part
      // of the next one.
      setOffersPerson(true);
    } finally {
      setBusy(false);
    }
  };

  // Leaves the dialog in two ways: to a form when the chat is empty, or by sending a ticket with
  // what was said. Text still in the input goes along either way.
  const askPerson = async () => {
    // Without messages there is no conversation to hand over, so the form opens with whatever has
    // been typed, which may be nothing.
    if (messages.length === 0) return onForm(input);
    setBusy(true);
    setError("");
    try {
      const { ticket } = (await api.post("/api/support", {
        kind: "support",
        chatId: chatId ?? undefined,
        subject: chatSubject(messages),
        message: handOverMessage(messages, input, chatId),
        appVersion,
        teamId,
      })) as SentTicket;
      // Reached after the ticket has been accepted. On a failure the dialog stays open, with the
      // conversation and the input still there.
      onClose();
      notify(
        `Sent to the Ruvel team. Your ticket number is #${ticket.id}. We will answer by email at ${email}.`,
      );
    } catch (failure) {
      setError(errorText(failure, "Could not send your message"));
    } finally {
      setBusy(false);
    }
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // Enter sends and Shift+Enter makes a new line. An Enter that belongs to an input method, as
    // when picking a Japanese word, must not send a half-written question.
    if (event.key !== "Enter" || event.shiftKey || isImeKey(event.nativeEvent)) return;
    // Keeps the Enter from also adding a line break to the text.
    event.preventDefault();
    void send();
  };

  return (
    <Dialog
      kicker="Support"
      title="How can we help?"
      onClose={onClose}
      width={520}
      className="support-chat"
      footer={
        <div className="support-compose">
          <TextArea
            aria-label="Ask a question"
            placeholder="Ask a question"
            rows={2}
            maxLength={4000}
            data-autofocus
            value={input}
            onChange={(event) => setInput(event.target.value)}
            onKeyDown={onKeyDown}
          />
          {error && (
            <p role="alert" className="form-error">
              {error}
            </p>
          )}
          <div className="support-actions">
            <p className="field-hint">Chats are kept so the Ruvel team can improve the app.</p>
            <Button variant="quiet" disabled={busy} onClick={() => void askPerson()}>
              Talk to a person
            </Button>
            <Button
              variant="primary"
              icon={SendIcon}
              disabled={busy || input.trim() === ""}
              onClick={() => void send()}
            >
              Send
            </Button>
          </div>
        </div>
      }
    >
      <div className="support-messages" role="log">
        <p className="support-bubble" data-role="assistant">
          Hi! I'm the Ruvel assistant. Ask me anything about Ruvel, and a person from our team can take over
          at any time.
        </p>
        {messages.map(({ role, content }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: messages are only ever added at the end
          <p key={index} className="support-bubble" data-role={role} dir="auto">
            {content}
          </p>
        ))}
        {busy && (
          <p className="support-bubble" data-role="assistant">
            <Spinner />
          </p>
        )}
        {offersPerson && !busy && (
          <div className="support-offer">
            <p>Want a person to look at this? We will send them this conversation and answer by email.</p>
            <Button onClick={() => void askPerson()}>Talk to a person</Button>
          </div>
        )}
        <div ref={end} />
      </div>
    </Dialog>
  );
}

/**
 * Wraps the icon to give it a class while passing on the size it is given, so it can be used as
 * the icon of a Button.
 */
function SendIcon({ size }: { size?: number }) {
  return <SendHorizontal size={size} className="points-along" />;
}
