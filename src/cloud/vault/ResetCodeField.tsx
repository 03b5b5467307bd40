import { TextField } from "../../ui/fields/TextField.tsx";

interface ResetCodeFieldProps {
  code: string;
  onChange(code: string): void;
  /** Sends a code by email; absent when the notes are encrypted, since no email can open those. */
  onMail?(): void;
  busy: boolean;
}

/** Takes the code that stands in for a forgotten notes password. */
export function ResetCodeField({ code, onChange, onMail, busy }: ResetCodeFieldProps) {
  return (
    <div className="notes-code">
      <TextField
        label={onMail ? "Backup code or emailed code" : "Backup code"}
        dir="ltr"
        required
        spellCheck={false}
        autoComplete="off"
        data-autofocus
        value={code}
        onChange={(event) => onChange(event.target.value)}
      />
      {onMail ? (
        <p className="field-hint">
          <span>No backup code?</span>{" "}
          <button type="button" className="link-button" disabled={busy} onClick={onMail}>
            Email me a code
          </button>
        </p>
      ) : (
        <p className="field-hint">
          Your notes are encrypted, so an email cannot reset this password. Without the backup code they
          cannot be opened.
        </p>
      )}
    </div>
  );
}
