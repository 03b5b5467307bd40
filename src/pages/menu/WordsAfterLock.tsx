import { type RefObject, useEffect, useState } from "react";
import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { copyText } from "../../platform/clipboard.ts";
import { Notice } from "../../ui/Notice.tsx";
import { isTextSurface } from "./lockGuards.ts";

/** How long the notice stays for somebody who stops writing. */
const noticeTime = 6000;

function afterKey(words: string, { key, ctrlKey, metaKey, target }: KeyboardEvent): string {
  if (!isTextSurface(target)) return words;
  if (key.length === 1 && !ctrlKey && !metaKey) return words + key;
  if (key === "Enter") return words && `${words}\n`;
  return key === "Backspace" ? [...words].slice(0, -1).join("") : words;
}

/**
 * Tells somebody who is writing that the page was locked under their hands, and offers what they went on typing:
 * people look at their words, or at their keys, and not at badges.
 */
export function WordsAfterLock({ documentRef }: { documentRef: RefObject<HTMLElement | null> }) {
  const [isShown, setShown] = useState(false);
  const [words, setWords] = useState("");

  useEffect(() => {
    const field = document.activeElement as HTMLElement | null;
    const page = documentRef.current;
    if (!field || !page?.contains(field) || !isTextSurface(field)) return undefined;
    setShown(true);
    const writing = new AbortController();
    const listen = { capture: true, signal: writing.signal };
    // Without a caret there is no input, only keys.
    page.addEventListener("keydown", (event) => setWords((before) => afterKey(before, event)), listen);
    page.addEventListener("compositionend", ({ data }) => setWords((before) => before + data), listen);
    // A phone's keyboard would stay, and its tools with it.
    if (isTouchFirst()) field.blur();
    return () => writing.abort();
  }, [documentRef]);
  useEffect(() => {
    if (!isShown) return undefined;
    const timer = setTimeout(() => setShown(false), noticeTime);
    return () => clearTimeout(timer);
  }, [isShown]);

  if (!words) return isShown ? <Notice kind="error" message="This page is read-only now" /> : null;
  const forget = () => {
    setWords("");
    setShown(false);
  };
  return (
    <Notice
      kind="error"
      message="This page is read-only now. What you typed since was not saved."
      action={{ label: "Copy", run: () => void copyText(words).then((isCopied) => isCopied && forget()) }}
      otherAction={{ label: "Close", run: forget }}
    />
  );
}
