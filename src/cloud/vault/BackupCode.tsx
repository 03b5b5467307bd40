import { useState } from "react";
import { copyText } from "../../platform/clipboard.ts";
import { TextField } from "../../ui/fields/TextField.tsx";

/** The new code, which is shown this once. */
export function BackupCode({ code }: { code: string }) {
  const [isCopied, setIsCopied] = useState(false);
  // When the clipboard refuses, the code stands there to be copied by hand.
  const copy = () => copyText(code).then(setIsCopied);
  return (
    <>
      <p className="form-note">
        If you forget your notes password, this code is the only way back into your encrypted notes. Keep it
        somewhere safe; you will not see it again.
      </p>
      <div className="notes-code">
        <TextField
          label="Backup code"
          className="backup-code"
          dir="ltr"
          readOnly
          spellCheck={false}
          value={code}
          onFocus={(event) => event.target.select()}
        />
        <button type="button" className="link-button" onClick={() => void copy()}>
          {isCopied ? "Copied" : "Copy code"}
        </button>
      </div>
    </>
  );
}
