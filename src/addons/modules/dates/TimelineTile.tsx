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

/** What falls on each of the coming days. What began before today counts as today's. */
function itemsByDay(items: readonly DueItem[], today: number, length: number): DueItem[][] {
  const days: DueItem[][] = Array.from({ length }, () => []);
  for (const item of items) days[Math.max(0, dayNumber(item.when) - today)]?.push(item);
  return days;
}

/** The coming days in a strip, and what falls on one of them. */
export function TimelineTile({ result, data, now, open }: ModuleTileProps) {
  const [pressedDay, setPressedDay] = useState<number>();
  const items = result.shape === "list" ? result.items : [];
  const today = dayNumber(now);
  const days = itemsByDay(items, today, data.options?.days ?? 7);
  const pressed = pressedDay === undefined ? -1 : pressedDay - today;
  const firstBusy = days.findIndex((list) => list.length > 0);
  const chosen = days[pressed] ? pressed : Math.max(0, firstBusy);
  const chosenItems = days[chosen] ?? [];
  const counts = days.map((list) => list.length);
  return (
    <div className="timeline-tile">
      <NextItem item={items[0]} now={now} open={open} />
      <DayStrip
        today={today}
        counts={counts}
        chosen={chosen}
        onChoose={(index) => setPressedDay(today + index)}
      />
      <ul className="timeline-chosen">
        {chosenItems.map((item) => (
          <DueEntry key={item.rowId} item={item} when={timeOnItsDay(item)} open={open} />
        ))}
        {chosenItems.length === 0 && <li className="tile-empty">{strings.nothingDue}</li>}
      </ul>
    </div>
  );
}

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
