import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { copyText } from "../platform/clipboard.ts";
import { Button } from "./Button.tsx";
import "./copyRow.css";

/** Copies a text and says so from then on. Another text needs the button made anew (`key`). */
export function CopyButton({ text, label = "Copy" }: { text: string; label?: string }) {
  const [isCopied, setCopied] = useState(false);
  return (
    <Button icon={isCopied ? Check : Copy} onClick={() => void copyText(text).then(setCopied)}>
      {isCopied ? "Copied" : label}
    </Button>
  );
}

/** An address that is there to be copied, by hand too. */
export function CopyRow({ label, text }: { label: string; text: string }) {
  return (
    <div className="copy-row">
      <input
        className="text-field"
        dir="ltr"
        readOnly
        aria-label={label}
        value={text}
        onFocus={(event) => event.target.select()}
      />
      <CopyButton key={text} text={text} />
    </div>
  );
}
