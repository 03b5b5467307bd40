/*
 * Opens a date picker on a pressed date and writes each new value into the stored text as a token.
 * The followed place links the two: it locates the token before a write, and is released and
 * followed anew after it, since the new token can differ in length.
 */
import type { ParsedDateValue } from "../../../model/dateValues.ts";
import { currentUserId } from "../../../model/people.ts";
import { dateMentionToken, parseMentionChip } from "../../../model/text/mentionChips.ts";
import { DatePickerPopover } from "../../../ui/date/DatePickerPopover.tsx";
import type { PressedDate } from "../surface/surfacePress.ts";
import type { TextSurface } from "../surface/TextSurface.ts";

function dateOf(token: string): ParsedDateValue | null {
  const chip = parseMentionChip(token);
  if (chip?.kind === "date") return chip.value;
  // A reminder becomes a date value that alerts at its own time, hence remind 0.
  return chip?.kind === "remind"
    ? { start: chip.at, remind: 0, ...(chip.owner && { owner: chip.owner }) }
    : null;
}

/** Changes a date or reminder that stands in a text; null when the date has left the text. */
export function ChipDateEditor({
  surface,
  date,
  onChange,
}: {
  surface: TextSurface;
  date: PressedDate;
  onChange(date: PressedDate | null): void;
}) {
  const { token, place } = date;
  const close = () => {
    const { end } = place;
    surface.release(place);
    onChange(null);
    // Focus returns to the text only if nothing else has it by then; the offset is clamped because
    // clearing a date shortens the text.
    setTimeout(() => {
      const isOnNothing = document.activeElement === document.body;
      if (isOnNothing && surface.isOnScreen) surface.select(Math.min(end, surface.text.length));
    });
  };
  const write = (value: ParsedDateValue | null) => {
    const { text } = surface;
    // If the token is no longer at its place, these offsets would overwrite other characters.
    if (!surface.isOnScreen || text.slice(place.start, place.end) !== token) return close();
    const next = value ? dateMentionToken(value) : "";
    const { start } = place;
    surface.replace(text.slice(0, start) + next + text.slice(start + token.length));
    if (!value) return close();
    surface.release(place);
    onChange({ ...date, token: next, place: surface.follow(start, start + next.length) });
  };
  return (
    <DatePickerPopover
      anchor={date.box}
      value={dateOf(token)}
      owner={currentUserId()}
      onChange={write}
      onClose={close}
    />
  );
}
