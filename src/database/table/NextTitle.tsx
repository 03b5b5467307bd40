import { useState } from "react";
import { flushSync } from "react-dom";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { isTextField, nextTitleMark } from "./tableCells.ts";

interface NextTitleProps {
  /** Makes a row whose title then has the focus. */
  onBegin(): void;
  /** What Enter does while nothing was typed. */
  onEnter(): void;
}

/**
 * Takes what is typed where the next row would begin. It is a field, unseen until it holds something, because input
 * methods and emoji panels are off on buttons. What one of them composes goes to the new row once it is accepted.
 */
export function NextTitle({ onBegin, onEnter }: NextTitleProps) {
  const [text, setText] = useState("");
  const begin = (typed: string) => {
    setText("");
    if (!typed.trim()) return;
    flushSync(onBegin);
    if (isTextField(document.activeElement)) document.execCommand("insertText", false, typed);
  };
  return (
    <input
      {...nextTitleMark}
      type="text"
      dir="auto"
      className="next-title"
      tabIndex={-1}
      aria-label="New page"
      // Tells the style sheet whether there is a text.
      placeholder=" "
      value={text}
      onChange={({ target, nativeEvent }) => {
        if ((nativeEvent as InputEvent).isComposing) setText(target.value);
        else begin(target.value);
      }}
      onCompositionEnd={({ currentTarget }) => begin(currentTarget.value)}
      onKeyDown={(event) => {
        const isPress = (event.key === "Enter" || event.key === " ") && isPlainKey(event);
        if (!isPress || isImeKey(event.nativeEvent)) return;
        event.preventDefault();
        event.stopPropagation();
        onEnter();
      }}
      onBlur={() => setText("")}
    />
  );
}
