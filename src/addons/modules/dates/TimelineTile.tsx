/*
 * Sorts the items of a list result into the coming days, shows these as a strip, and lists what
 * falls on the chosen day. `daysOf` is worked out anew on each drawing; the only state is the day
 * that was pressed. `DayStrip` speaks in places counted from today, while the state holds a day
 * number, so `TimelineTile` converts between the two in both directions.
 */
import { useState } from "react";
import { dayNumber } from "../../../database/engine/modules/dates/calendarDays.ts";
import { dueText } from "../../../database/engine/modules/dates/dueText.ts";
import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import { DayStrip } from "./DayStrip.tsx";
import { DueEntry } from "./DueEntry.tsx";
import { timeOnItsDay } from "./dayTexts.ts";
import "./dates.css";

interface TimelineDays {
  /** What falls on each of the coming days. What began before today counts as today's. */
  lists: DueItem[][];
  counts: number[];
  /** The first day on which something falls, else today. */
  first: number;
}

/**
 * The place in `lists` is the distance from today. If today is 100 and the length 7, an item of
 * day 98 goes to place 0 and one of day 103 to place 3. Day 107 would be place 7, for which there
 * is no list, so the item is dropped.
 */
function daysOf(items: readonly DueItem[], today: number, length: number): TimelineDays {
  const lists: DueItem[][] = Array.from({ length }, () => []);
  for (const item of items) lists[Math.max(0, dayNumber(item.when) - today)]?.push(item);
  const counts = lists.map((list) => list.length);
  // With nothing on any day `findIndex` gives -1, which becomes 0, today.
  return { lists, counts, first: Math.max(0, counts.findIndex(Boolean)) };
}

const none: readonly DueItem[] = [];

/** The coming days in a strip, and what falls on one of them. */
export function TimelineTile({ result, data, now, open }: ModuleTileProps) {
  // A day number rather than a place, so that the choice stays on the same date when today moves
  // on. Undefined until a day is pressed.
  const [pressedDay, setPressedDay] = useState<number>();
  const items = result.shape === "list" ? result.items : none;
  const today = dayNumber(now);
  const { lists, counts, first } = daysOf(items, today, data.options?.days ?? 7);
  const pressed = pressedDay === undefined ? -1 : pressedDay - today;
  // If day 103 was pressed and today is 101, the place is 2. Once today is 104 it is -1, which has
  // no list, and the choice falls back to the first day with something on it. The same happens
  // before any press.
  const chosen = lists[pressed] ? pressed : first;
  return (
    <div className="timeline-tile">
      <NextItem item={items[0]} now={now} open={open} />
      <DayStrip
        today={today}
        counts={counts}
        chosen={chosen}
        onChoose={(index) => setPressedDay(today + index)}
      />
      <ChosenDay items={lists[chosen] ?? none} open={open} />
    </div>
  );
}

function ChosenDay({ items, open }: { items: readonly DueItem[] } & Pick<ModuleTileProps, "open">) {
  return (
    <ul className="timeline-chosen">
      {items.map((item) => (
        <DueEntry key={item.rowId} item={item} when={timeOnItsDay(item)} open={open} />
      ))}
      {items.length === 0 && <li className="tile-empty">{strings.nothingDue}</li>}
    </ul>
  );
}

/**
 * Gets the first item of the whole result, whichever day is chosen in the strip, even if it lies
 * beyond the strip's last day. Without an item the button is disabled and shows only a text.
 */
function NextItem({
  item,
  now,
  open,
}: { item: DueItem | undefined } & Pick<ModuleTileProps, "now" | "open">) {
  return (
    <OpenButton className="tile-opens timeline-next" disabled={!item} onClick={() => open(item)}>
      <span className="tile-quiet">{item ? dueText(item, now) : strings.nothingThisWeek}</span>
      {item && (
        <span className="tile-name" dir="auto">
          {item.name}
        </span>
      )}
    </OpenButton>
  );
}
