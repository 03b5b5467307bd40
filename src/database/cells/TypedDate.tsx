import { useRef, useState } from "react";
import { usePageLeaving } from "../../ui/fields/usePageLeaving.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { readTypedDate } from "./typedDate.ts";
import { useRefusal } from "./useRefusal.ts";

interface TypedDateProps {
  /** The name of the property. */
  name: string;
  onChange(value: string): void;
  onLeave(): void;
}

/** A date written into its cell, as in a spreadsheet. It counts when the cell is left, unless by Escape. */
export function TypedDate({ name, onChange, onLeave }: TypedDateProps) {
  const [text, setText] = useState("");
  const isDropped = useRef(false);
  const refuse = useRefusal();
  const store = () => {
    if (isDropped.current || text.trim() === "") return;
    const date = readTypedDate(text);
    if (date === undefined) refuse("date");
    else onChange(date);
  };
  usePageLeaving(store);
  return (
    <input
      autoFocus
      type="text"
      dir="auto"
      autoComplete="off"
      className="cell-field"
      aria-label={name}
      translate="no"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onKeyDown={(event) => {
        if ((event.key !== "Escape" && event.key !== "Enter") || isImeKey(event.nativeEvent)) return;
        isDropped.current = event.key === "Escape";
        event.preventDefault();
        // A table leads on to another cell.
        const { currentTarget: field } = event;
        queueMicrotask(() => field.blur());
      }}
      onBlur={() => {
        store();
        onLeave();
      }}
    />
  );
}
