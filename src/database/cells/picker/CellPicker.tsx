import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from "react";
import { isByFinger } from "../../../ui/isByFinger.ts";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { isPlainKey } from "../../../ui/shortcuts/keyCombos.ts";
import { CellLabel } from "./CellLabel.tsx";
import "./cellPicker.css";

interface CellPickerProps {
  /** The name of the property. */
  name: string;
  /** What the cell holds; absent while it is empty. */
  shown?: ReactNode;
  /** What an empty cell says. */
  emptyText?: string;
  /** What the Delete key does. */
  onClear?(): void;
  className?: string;
  /** What opens where nothing may be changed: whatever the cell leads to. Otherwise nothing does. */
  reading?(close: () => void): ReactNode;
  /** The menu that opens under the cell. `goOn` takes a Tab key pressed there to the next cell. */
  children(close: () => void, goOn: (event: KeyboardEvent) => void): ReactNode;
}

/** A cell whose value is chosen in a menu. Writing on it opens the menu and searches there. */
export function CellPicker({
  name,
  shown,
  emptyText = "Empty",
  onClear,
  className,
  reading,
  children,
}: CellPickerProps) {
  const trigger = useRef<HTMLButtonElement>(null);
  const id = useId();
  const [menu, setMenu] = useState<"editing" | "reading" | null>(null);
  const isOpen = menu !== null;
  const open = () => setMenu(trigger.current?.closest(".page-locked") ? "reading" : "editing");
  const close = () => setMenu(null);

  const onKeyDown = (event: KeyboardEvent) => {
    if (!isPlainKey(event) || isOpen) return;
    if (event.key.length === 1 && event.key !== " ") open();
    else if (onClear && shown && (event.key === "Delete" || event.key === "Backspace")) onClear();
    else return;
    // The letter itself still goes into the field that has the focus by then.
    event.stopPropagation();
  };

  const goOn = (event: KeyboardEvent) => {
    event.stopPropagation();
    close();
    trigger.current?.focus();
    const { key, shiftKey } = event;
    const next = new KeyboardEvent("keydown", { key, shiftKey, bubbles: true, cancelable: true });
    // Outside of a table the browser leads on.
    if (trigger.current?.dispatchEvent(next) === false) event.preventDefault();
  };

  return (
    <>
      <button
        ref={trigger}
        id={id}
        type="button"
        className="cell-picker"
        data-empty={!shown || undefined}
        aria-labelledby={`${id}name ${id}`}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-navigates={(reading && shown && true) || undefined}
        onClick={isOpen ? close : open}
        onKeyDown={onKeyDown}
      >
        <CellLabel id={`${id}name`} name={name} />
        {shown || <span className="cell-empty">{emptyText}</span>}
      </button>
      {isOpen && (
        <FloatingMenu
          anchorRef={trigger}
          role="dialog"
          label="Choose"
          className={["cell-menu", className].filter(Boolean).join(" ")}
          takesFocus={!isByFinger()}
          onClose={close}
        >
          {menu === "reading" ? reading?.(close) : children(close, goOn)}
        </FloatingMenu>
      )}
    </>
  );
}
