/*
 * Draws two buttons for a block of code. The wrap state belongs to the owner, which only hears of
 * the click; whether the text was just copied is kept here and shown for 1.5 seconds.
 */
import { Check, Copy, WrapText } from "lucide-react";
import { useEffect, useState } from "react";
import { copyText } from "../../../platform/clipboard.ts";

interface CodeToolsProps {
  text: string;
  wraps: boolean;
  onWrap(): void;
}

/** What appears beside the language when somebody points at code. */
export function CodeTools({ text, wraps, onWrap }: CodeToolsProps) {
  const [isCopied, setCopied] = useState(false);
  // Copying again while "Copied" shows leaves the state true, so the effect does not run anew and
  // the time counts from the first click.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), 1500);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <>
      <button
        type="button"
        className="code-tool"
        title="Wrap long lines"
        aria-pressed={wraps}
        onClick={onWrap}
      >
        <WrapText size={14} />
        <span>Wrap</span>
      </button>
      {/* When the clipboard refuses, the button goes on to say "Copy". */}
      <button type="button" className="code-tool" onClick={() => void copyText(text).then(setCopied)}>
        {isCopied ? <Check size={14} /> : <Copy size={14} />}
        <span>{isCopied ? "Copied" : "Copy"}</span>
      </button>
    </>
  );
}
