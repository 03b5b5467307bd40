/*
 * Edits a date value that the caller owns: a choice is turned into the next value, mostly by the
 * helpers of `dateEdits`, handed up through `onChange`, and seen here again when it comes back as
 * `value`. The picker itself keeps just the view: which end a pick sets, the month on show and the
 * day under the cursor. Arrow keys can thus move about without changing the date, until Enter or a
 * click picks a day. The parts below the picker draw the fields, the month and the reminders, and
 * report back to it.
 */
import { Bell, ChevronLeft, ChevronRight } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import {
  allDayReminderPresets,
  formatLocalDay,
  hasTime,
  type ParsedDateValue,
  parseLocalDateTime,
  reminderLabel,
  timedReminderPresets,
} from "../../model/dateValues.ts";
import { Button } from "../Button.tsx";
import { SwitchRow } from "../fields/Switch.tsx";
import { IconButton } from "../IconButton.tsx";
import { isImeKey } from "../shortcuts/keyCombos.ts";
import {
  type DateField,
  dayAtKey,
  isSameDay,
  monthDays,
  moveMonth,
  pickDay,
  timeOfDateValue,
  withEnd,
  withReminder,
  withTime,
  withTimes,
} from "./dateEdits.ts";
import "./date.css";

export interface DatePickerProps {
  /** Null shows today. */
  value: ParsedDateValue | null;
  /** Every change is handed up at once; null clears the date. */
  onChange(value: ParsedDateValue | null): void;
  /**
   * The picker does not hide itself; the caller has to take it away when this is called.
   */
  onClose(): void;
  /** The person whom a reminder is for. */
  owner?: string;
  /**
   * Governs the switch alone: an end that the value already has is still shown and can be edited.
   */
  allowEnd?: boolean;
  allowRemind?: boolean;
  allowClear?: boolean;
  /** With a "Done" button; a single pick closes the picker. */
  done?: boolean;
}

const shortDate = (text: string) =>
  parseLocalDateTime(text).toLocaleDateString(undefined, { month: "short", day: "numeric", year: "numeric" });
const longDate = (date: Date) =>
  date.toLocaleDateString(undefined, { weekday: "long", year: "numeric", month: "long", day: "numeric" });

/** Edits one date: a day or a day with a time, perhaps with an end and a reminder. */
export function DatePicker({
  value,
  onChange,
  onClose,
  owner,
  allowEnd = true,
  allowRemind = true,
  allowClear = true,
  done = false,
}: DatePickerProps) {
  // Stands in for a missing value, so the first edit builds on today: switching the time on with
  // `value` null hands up today with a time. The "Clear" button looks at `value` itself and stays
  // away until there is a date.
  const current = value ?? { start: formatLocalDay(new Date()) };
  const start = parseLocalDateTime(current.start);
  const [field, setField] = useState<DateField>("start");
  // Month and cursor take the value's start at the first drawing only. A value changed from
  // outside later does not move them.
  const [month, setMonth] = useState(start);
  const [cursor, setCursor] = useState(start);
  const grid = useRef<HTMLDivElement>(null);
  const isTimed = hasTime(current.start);

  // Set when the cursor is moved on purpose, so that the effect below leaves the focus alone when
  // the picker first appears. The focus has to wait for the effect because the button of a day in
  // another month exists only once that month is drawn.
  const focusDay = useRef(false);
  const moveCursor = (day: Date) => {
    setCursor(day);
    setMonth(day);
    focusDay.current = true;
  };
  useEffect(() => {
    if (!focusDay.current) return;
    focusDay.current = false;
    grid.current
      ?.querySelector<HTMLElement>(`[data-day="${formatLocalDay(cursor)}"]`)
      ?.focus({ preventScroll: true });
  }, [cursor]);

  // Sets the start or the end, whichever is active, and lets `pickDay` say which one the next pick
  // sets. With `done`, a plain day closes the picker; with an end or a time it stays open, as
  // there may be more to set.
  const pick = (day: Date) => {
    const picked = pickDay(current, field, day);
    onChange(picked.value);
    setField(picked.next);
    moveCursor(day);
    if (done && !picked.value.end && !isTimed) onClose();
  };

  const onKeyDown = (event: React.KeyboardEvent) => {
    if (isImeKey(event.nativeEvent)) return;
    // A time field needs the arrow keys for itself, so from there only Enter is handled.
    const isInTime = event.target instanceof HTMLInputElement;
    if (event.key === "Enter") {
      event.preventDefault();
      event.stopPropagation();
      // Enter closes from anywhere in the dialog, but picks the day under the cursor first if the
      // focus is in the grid. The default is prevented so that the focused button is not clicked
      // as well.
      if (!isInTime && grid.current?.contains(document.activeElement)) pick(cursor);
      onClose();
      return;
    }
    if (isInTime) return;
    // The direction of the page is passed along because left and right swap their meaning in a
    // right-to-left layout. Keys that yield no day, and so move nothing, go on untouched.
    const next = dayAtKey(event.key, cursor, document.documentElement.dir === "rtl");
    if (!next) return;
    event.preventDefault();
    event.stopPropagation();
    moveCursor(next);
  };

  return (
    <div
      role="dialog"
      aria-label="Date"
      className="date-picker"
      onKeyDown={onKeyDown}
      onMouseDown={(event) => event.stopPropagation()}
    >
      <DateFields value={current} active={field} onChoose={setField} onChange={onChange} />
      <MonthHead month={month} onTurn={setMonth} onToday={() => pick(new Date())} />
      <MonthGrid ref={grid} month={month} cursor={cursor} value={current} onPick={pick} />

      <div className="date-options">
        {allowEnd && (
          <SwitchRow
            label="End date"
            on={current.end !== undefined}
            onChange={(on) => {
              onChange(withEnd(current, on));
              // A new end becomes active, so the next pick sets it. Without an end the start must
              // be active again, or picks would aim at a field that is gone.
              setField(on ? "end" : "start");
            }}
          />
        )}
        <SwitchRow label="Include time" on={isTimed} onChange={(on) => onChange(withTimes(current, on))} />
        {allowRemind && (
          <ReminderChoice
            value={current}
            onChoose={(minutes) => onChange(withReminder(current, minutes, owner))}
          />
        )}
      </div>
      {((allowClear && value) || done) && (
        <div className="date-buttons">
          {allowClear && value && (
            <Button
              variant="quiet"
              onClick={() => {
                onChange(null);
                onClose();
              }}
            >
              Clear
            </Button>
          )}
          {done && (
            <Button variant="primary" onClick={onClose}>
              Done
            </Button>
          )}
        </div>
      )}
    </div>
  );
}

/** The start and, if there is one, the end: which of them a press on a day sets, and their times. */
function DateFields({
  value,
  active,
  onChoose,
  onChange,
}: {
  value: ParsedDateValue;
  active: DateField;
  onChoose(field: DateField): void;
  onChange(value: ParsedDateValue): void;
}) {
  return (
    <div className="date-fields">
      {(["start", "end"] as const).map((name) => {
        const text = value[name];
        if (!text) return null;
        return (
          <div key={name} className="date-field" data-active={active === name || undefined}>
            <button type="button" onClick={() => onChoose(name)}>
              {shortDate(text)}
            </button>
            {hasTime(value.start) && (
              <input
                type="time"
                aria-label={name === "start" ? "Start time" : "End time"}
                value={timeOfDateValue(text)}
                onChange={(event) => {
                  const time = event.target.value;
                  // A time field that is cleared or half filled in reports an empty text, which
                  // fails this test, so the last full time stays in the value.
                  if (/^\d\d:\d\d$/.test(time)) onChange({ ...value, [name]: withTime(text, time) });
                }}
              />
            )}
          </div>
        );
      })}
    </div>
  );
}

/**
 * Turning the month leaves cursor and value as they are, while "Today" picks the day and so
 * changes the date.
 */
function MonthHead({ month, onTurn, onToday }: { month: Date; onTurn(month: Date): void; onToday(): void }) {
  return (
    <div className="date-month">
      <strong>{month.toLocaleDateString(undefined, { month: "long", year: "numeric" })}</strong>
      <Button variant="quiet" onClick={onToday}>
        Today
      </Button>
      <IconButton
        icon={ChevronLeft}
        className="points-along"
        label="Previous month"
        onClick={() => onTurn(moveMonth(month, -1))}
      />
      <IconButton
        icon={ChevronRight}
        className="points-along"
        label="Next month"
        onClick={() => onTurn(moveMonth(month, 1))}
      />
    </div>
  );
}

function MonthGrid({
  ref,
  month,
  cursor,
  value,
  onPick,
}: {
  ref: React.Ref<HTMLDivElement>;
  month: Date;
  cursor: Date;
  value: ParsedDateValue;
  onPick(day: Date): void;
}) {
  // The first seven of these days also give the weekday headings, so the headings follow whatever
  // weekday the list begins with.
  const days = monthDays(month);
  const today = formatLocalDay(new Date());
  // Cuts off the time. What is left, as "YYYY-MM-DD", sorts as text in the order of the days: from
  // "2025-03-30" to "2025-04-02", the 31st and the 1st are in between.
  const startDay = value.start.slice(0, 10);
  const endDay = value.end?.slice(0, 10);
  // An end on the same day, as with two times, is no range: the day is marked as selected without
  // range ends.
  const isRange = endDay !== undefined && endDay !== startDay;
  // The cursor may stand in a month that is not shown: the first day then takes the Tab key.
  const tabDay = days.some((day) => isSameDay(day, cursor))
    ? formatLocalDay(cursor)
    : formatLocalDay(days[0] ?? cursor);

  return (
    <div ref={ref} className="date-grid">
      {days.slice(0, 7).map((day) => (
        <span key={day.getDay()} className="date-weekday" aria-hidden="true">
          {day.toLocaleDateString(undefined, { weekday: "narrow" })}
        </span>
      ))}
      {days.map((day) => {
        const text = formatLocalDay(day);
        const isSelected = text === startDay || text === endDay;
        return (
          <button
            key={text}
            type="button"
            data-day={text}
            tabIndex={text === tabDay ? 0 : -1}
            aria-label={longDate(day)}
            aria-pressed={isSelected}
            className="date-day"
            data-outside={day.getMonth() !== month.getMonth() || undefined}
            data-today={text === today || undefined}
            data-in-range={(isRange && text > startDay && text < endDay) || undefined}
            data-range-start={(isRange && text === startDay) || undefined}
            data-range-end={(isRange && text === endDay) || undefined}
            onClick={() => onPick(day)}
          >
            {day.getDate()}
          </button>
        );
      })}
    </div>
  );
}

function ReminderChoice({
  value,
  onChoose,
}: {
  value: ParsedDateValue;
  onChoose(minutes: number | undefined): void;
}) {
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const presets = hasTime(value.start) ? timedReminderPresets : allDayReminderPresets;
  // "None" has `undefined` for its minutes, which equals the `remind` of a value without a
  // reminder, so it shows as selected then.
  const choices = [{ minutes: undefined, label: "None" }, ...presets];
  return (
    <>
      <button
        ref={button}
        type="button"
        className="switch-row"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <Bell size={16} aria-hidden="true" />
        <span className="switch-row-label">Remind</span>
        <span className="date-reminder">{reminderLabel(value)}</span>
      </button>
      {isOpen && (
        <div role="listbox" aria-label="Remind" className="date-reminders">
          {choices.map(({ minutes, label }) => (
            <button
              key={label}
              type="button"
              role="option"
              aria-selected={value.remind === minutes}
              className="menu-item"
              onClick={() => {
                onChoose(minutes);
                setOpen(false);
                // The pressed option vanishes with the list, and the focus would be lost with it.
                button.current?.focus();
              }}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </>
  );
}
