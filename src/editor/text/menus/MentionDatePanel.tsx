/*
 * Lets a person choose a day or a reminder time and hands it over as a mention token. The value is
 * held here: the picker changes it, and both the picker's own close and the primary button insert
 * it. Only "Cancel" calls onClose from here.
 */
import { AlarmClock, Calendar } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { formatLocalDateTime, formatLocalDay, type ParsedDateValue } from "../../../model/dateValues.ts";
import { currentUserId } from "../../../model/people.ts";
import { dateMentionToken } from "../../../model/text/mentionChips.ts";
import { Button } from "../../../ui/Button.tsx";
import { DatePicker } from "../../../ui/date/DatePicker.tsx";
import { tomorrow } from "./menuOptions.tsx";

function firstValue(mode: "date" | "remind", now = new Date()): ParsedDateValue {
  if (mode === "date") return { start: formatLocalDay(now) };
  const owner = currentUserId();
  // A reminder starts at nine tomorrow and alerts at that time; the owner is left out when there
  // is no current user.
  return { start: formatLocalDateTime(tomorrow(now), true), remind: 0, ...(owner && { owner }) };
}

/** A date chosen on a calendar. Enter inserts it; Escape and "Cancel" leave the text as it is. */
export function MentionDatePanel({
  mode,
  onPick,
  onClose,
}: {
  mode: "date" | "remind";
  onPick(token: string): void;
  onClose(): void;
}) {
  // Stays set, because an empty value from the picker is ignored; insert can therefore rely on it.
  const [value, setValue] = useState(() => firstValue(mode));
  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The day that Tab can reach takes the focus once, on mounting, without scrolling the page.
    panel.current?.querySelector<HTMLElement>('[data-day][tabindex="0"]')?.focus({ preventScroll: true });
  }, []);
  const insert = () => onPick(dateMentionToken(value));
  const Icon = mode === "remind" ? AlarmClock : Calendar;

  return (
    <div ref={panel} className="mention-date">
      <p className="mention-date-title">
        <Icon size={16} aria-hidden="true" />
        <span>{mode === "remind" ? "Remind me" : "Date"}</span>
      </p>
      <DatePicker
        value={value}
        owner={currentUserId()}
        allowClear={false}
        onChange={(next) => next && setValue(next)}
        onClose={insert}
      />
      <div className="mention-date-buttons">
        <Button onClick={onClose}>Cancel</Button>
        <Button variant="primary" onClick={insert}>
          {mode === "remind" ? "Set reminder" : "Insert date"}
        </Button>
      </div>
    </div>
  );
}
