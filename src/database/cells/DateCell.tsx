import { Bell } from "lucide-react";
import { type KeyboardEvent, useId, useRef, useState } from "react";
import { requestNotificationPermission } from "../../cloud/notifications/permission.ts";
import { formatDateValue, type ParsedDateValue } from "../../model/dateValues.ts";
import { currentUserId } from "../../model/people.ts";
import type { CellValue } from "../../model/records.ts";
import { DatePickerPopover } from "../../ui/date/DatePickerPopover.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { plainCellText } from "../engine/cells/cellValues.ts";
import { CellLabel } from "./picker/CellLabel.tsx";
import { readStoredDate } from "./storedDate.ts";
import { TypedDate } from "./TypedDate.tsx";

interface DateCellProps {
  /** The name of the property. */
  name: string;
  value: CellValue | undefined;
  onChange(value: string): void;
}

/** A date, chosen in a calendar or written. */
export function DateCell({ name, value, onChange }: DateCellProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [isTyped, setTyped] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const wasOpen = useRef(false);
  const id = useId();
  const text = plainCellText(value);
  const stored = readStoredDate(text);

  const write = (date: ParsedDateValue | null) => {
    if (date?.remind !== undefined && !stored?.hasReminder) void requestNotificationPermission();
    onChange(date ? formatDateValue(date) : "");
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (anchor || !isPlainKey(event)) return;
    const { key } = event;
    // The letter itself goes into the field that has the focus by then.
    if (key.length === 1 && key !== " ") setTyped(true);
    else if (text !== "" && (key === "Delete" || key === "Backspace")) onChange("");
  };
  const leaveField = () => {
    setTyped(false);
    requestAnimationFrame(() => returnFocus(button.current));
  };
  if (isTyped) return <TypedDate name={name} onChange={onChange} onLeave={leaveField} />;

  return (
    <>
      <button
        ref={button}
        id={id}
        type="button"
        className="cell-picker"
        data-empty={text === "" || undefined}
        aria-labelledby={`${id}name ${id}`}
        aria-haspopup="dialog"
        aria-expanded={anchor !== null}
        // The press closes an open calendar by itself, and the click must not open it again.
        onPointerDown={() => {
          wasOpen.current = anchor !== null;
        }}
        onClick={(event) => {
          if (!wasOpen.current) setAnchor(event.currentTarget);
          wasOpen.current = false;
        }}
        onKeyDown={onKeyDown}
      >
        <CellLabel id={`${id}name`} name={name} />
        {stored && <span className="cell-date">{stored.label}</span>}
        {!stored && (text ? <span dir="auto">{text}</span> : <span className="cell-empty">Empty</span>)}
        {stored?.hasReminder && <Bell size={13} role="img" aria-label="Has a reminder" />}
      </button>
      {anchor && (
        <DatePickerPopover
          anchor={anchor}
          value={stored?.date ?? null}
          owner={currentUserId()}
          onChange={write}
          onType={() => {
            setAnchor(null);
            setTyped(true);
          }}
          onClose={() => setAnchor(null)}
        />
      )}
    </>
  );
}
