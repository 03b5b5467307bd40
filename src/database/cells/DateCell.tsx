import { Bell } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { dateValueLabel, formatDateValue, parseDateValue } from "../../model/dateValues.ts";
import { currentUserId } from "../../model/people.ts";
import type { CellValue } from "../../model/records.ts";
import { DatePickerPopover } from "../../ui/date/DatePickerPopover.tsx";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { plainCellText } from "../engine/cells/cellValues.ts";
import { CellLabel } from "./picker/CellLabel.tsx";

interface DateCellProps {
  /** The name of the property. */
  name: string;
  value: CellValue | undefined;
  onChange(value: string): void;
}

/** A date, chosen in a calendar. */
export function DateCell({ name, value, onChange }: DateCellProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const wasOpen = useRef(false);
  const text = plainCellText(value);
  const date = parseDateValue(text);

  const onKeyDown = (event: KeyboardEvent) => {
    if (text === "" || anchor || !isPlainKey(event)) return;
    if (event.key === "Delete" || event.key === "Backspace") onChange("");
  };

  return (
    <>
      <button
        type="button"
        className="cell-picker"
        data-empty={text === "" || undefined}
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
        <CellLabel name={name} />
        {date && <span className="cell-date">{dateValueLabel(date, false)}</span>}
        {!date && (text ? <span dir="auto">{text}</span> : <span className="cell-empty">Empty</span>)}
        {date?.remind !== undefined && <Bell size={13} role="img" aria-label="Has a reminder" />}
      </button>
      {anchor && (
        <DatePickerPopover
          anchor={anchor}
          value={date}
          owner={currentUserId()}
          onChange={(next) => onChange(next ? formatDateValue(next) : "")}
          onClose={() => setAnchor(null)}
        />
      )}
    </>
  );
}
