/*
 * Draws the form for writing to support and posts it as one ticket. The kind picks the wording and
 * the shape: a bug report trades the subject for the steps before the fault, an optional picture,
 * device details and a required agreement. What is typed lives in this component's state until the
 * request succeeds; then the dialog closes and the ticket number is announced. When the request
 * fails, the dialog stays open with everything still in it, and the error takes the place of the
 * note in the footer.
 */
import { type FormEvent, useId, useState } from "react";
import { errorText } from "../../api/apiError.ts";
import { appVersion } from "../../platform/appVersion.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { TextArea, TextField } from "../../ui/fields/TextField.tsx";
import { diagnosticsText } from "./diagnostics.ts";
import { ScreenshotField } from "./ScreenshotField.tsx";
import "./support.css";
import { bugReportMessage } from "./supportMessages.ts";
import { type SentTicket, useSupport } from "./useSupport.ts";

/**
 * Goes to the server as it is and is also the key into the texts below. SupportDialog tries the
 * chat first for "support"; the other two come straight to the form.
 */
export type SupportKind = "support" | "bug" | "feedback";

/**
 * As a Record over SupportKind, this stops compiling when a kind is added without its wording.
 */
const texts: Record<SupportKind, { label: string; heading: string; message: string; placeholder: string }> = {
  bug: {
    label: "Bug report",
    heading: "What went wrong?",
    message: "What happened, and what did you expect?",
    placeholder: "The table lost a row when I sorted it. I expected the row to stay.",
  },
  feedback: {
    label: "Feedback",
    heading: "Tell us what you think",
    message: "Message",
    placeholder: "What works, what doesn't, what you wish Ruvel did",
  },
  support: {
    label: "Support",
    heading: "How can we help?",
    message: "Message",
    placeholder: "What happened, and what you expected instead",
  },
};

export interface SupportFormDialogProps {
  kind: SupportKind;
  /**
   * Used for bug reports alone; the other kinds neither show nor send it.
   */
  screenshot?: string | null;
  /** The text that the message begins with. */
  draft?: string;
  onClose(): void;
}

/** Writes to the support team: a question, a bug report or an opinion. */
export function SupportFormDialog({ kind, screenshot = null, draft = "", onClose }: SupportFormDialogProps) {
  // The error log grows beside React: each drawing reads it anew, and what is shown is what is sent.
  "use no memo";
  // The workspace text goes into the diagnostics for people to read, while teamId travels as a
  // field of its own.
  const { api, notify, email, teamId, workspace, answerNote } = useSupport();
  const [subject, setSubject] = useState("");
  // The draft counts on the first drawing only. A later change of the prop would not replace what
  // the person has typed since.
  const [message, setMessage] = useState(draft);
  const [steps, setSteps] = useState("");
  // Held in state because the person may put another picture in place of the one that was passed
  // in.
  const [picture, setPicture] = useState(screenshot);
  /** A picture taken for the person waits for their word; one that they chose is meant to be sent. */
  const [sendsPicture, setSendsPicture] = useState(false);
  // Holds back bug reports only. The other kinds have no checkbox, so the Send button must not
  // wait for this there.
  const [hasAgreed, setHasAgreed] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  // The Send button sits in the dialog's footer, outside the form element, and this id ties the
  // two together. Because it is the form's submit button, Enter in a single-line field does
  // nothing while it is disabled.
  const formId = useId();
  const isBug = kind === "bug";
  // The same string is drawn in the details block and used by send, so both come from one reading
  // of the error log.
  const diagnostics = diagnosticsText(workspace);
  const { label, heading, message: messageLabel, placeholder } = texts[kind];

  // Runs on submit, by the button or by Enter. It handles its own failures, which is why the form
  // can call it without waiting for the promise.
  const send = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    setBusy(true);
    setError("");
    try {
      // Steps and diagnostics have no fields of their own: they are folded into the message. "A
      // row is gone" with blank steps becomes that line, an empty line, "---" and then the
      // diagnostics. The length limits apply to each box, so the joined text can be longer than
      // 5000 characters. A picture goes along only for a bug, and only while its inclusion is
      // switched on.
      const { ticket } = (await api.post("/api/support", {
        kind,
        subject: isBug ? "" : subject,
        message: isBug ? bugReportMessage(message, steps, diagnostics) : message,
        screenshot: isBug && sendsPicture && picture ? picture : undefined,
        appVersion,
        teamId,
      })) as SentTicket;
      // Reached only once the server has answered with a ticket. An earlier close would lose the
      // text if the request failed.
      onClose();
      notify(`Sent. Your ticket number is #${ticket.id}. We will answer by email at ${email}.`);
    } catch (failure) {
      setError(errorText(failure, "Could not send your message"));
    } finally {
      // Runs after success too, when the dialog may already be gone; setting state then has no
      // effect.
      setBusy(false);
    }
  };

  return (
    <Dialog
      kicker={label}
      title={heading}
      onClose={onClose}
      width={520}
      footer={
        <>
          {error ? (
            <p role="alert" className="support-answer form-error">
              {error}
            </p>
          ) : (
            <p className="support-answer field-hint">{answerNote}</p>
          )}
          <Button
            type="submit"
            form={formId}
            variant="primary"
            busy={busy}
            disabled={message.trim() === "" || (isBug && !hasAgreed)}
          >
            Send
          </Button>
        </>
      }
    >
      <form id={formId} className="support-form" onSubmit={(event) => void send(event)}>
        {!isBug && (
          <TextField
            label="Subject"
            maxLength={150}
            data-autofocus
            value={subject}
            onChange={(event) => setSubject(event.target.value)}
          />
        )}
        <TextArea
          label={messageLabel}
          placeholder={placeholder}
          hint={isBug ? undefined : "Your app version and workspace are sent with it, never your notes."}
          rows={isBug ? 4 : 7}
          maxLength={5000}
          data-autofocus={isBug ? true : undefined}
          value={message}
          onChange={(event) => setMessage(event.target.value)}
        />
        {isBug && (
          <>
            <TextArea
              label="What were you doing just before? (optional)"
              placeholder="1. Opened a database  2. Sorted by date  3. A row disappeared"
              rows={3}
              maxLength={2000}
              value={steps}
              onChange={(event) => setSteps(event.target.value)}
            />
            <ScreenshotField
              picture={picture}
              isIncluded={sendsPicture}
              onInclude={setSendsPicture}
              onChoose={(chosen) => {
                // Choosing a file counts as consent to send it, so the picture and the switch
                // change together. The error is cleared because it may be about an earlier file
                // that would not open.
                setPicture(chosen);
                setSendsPicture(true);
                setError("");
              }}
              onFailure={() => setError("That picture could not be opened")}
            />
            <details className="support-details">
              <summary>Also sent: device details and recent errors</summary>
              <pre dir="ltr" translate="no">
                {diagnostics}
              </pre>
            </details>
            <Checkbox
              checked={hasAgreed}
              onChange={setHasAgreed}
              label="Send this report to the Ruvel team, to fix this problem and improve the app."
            />
          </>
        )}
      </form>
    </Dialog>
  );
}
