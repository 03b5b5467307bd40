import type { KeyboardEvent } from "react";
import { localize } from "../../../i18n/localize.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import { longDate, weekdayLetter } from "./dayTexts.ts";

interface DayStripProps {
  /** The first day, as `dayNumber` counts them. */
  today: number;
  /** How much falls on each day. */
  counts: readonly number[];
  /** Its place among the days. */
  chosen: number;
  onChoose(index: number): void;
}

const mostDots = 3;

/** A week shows its days like a calendar, a longer time like a ruler. */
export function DayStrip({ today, counts, chosen, onChoose }: DayStripProps) {
  const isLong = counts.length > 7;
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const next = keyTarget(event, chosen, counts.length - 1);
    if (next === undefined) return;
    event.preventDefault();
    onChoose(next);
    event.currentTarget.querySelectorAll("button")[next]?.focus();
  };
  return (
    <div
      className={isLong ? "timeline-strip timeline-ruler" : "timeline-strip"}
      role="listbox"
      aria-label="Days"
      aria-orientation="horizontal"
      tabIndex={-1}
      onKeyDown={onKeyDown}
    >
      {counts.map((count, index) => {
        const day = today + index;
        const date = new Date(1970, 0, 1 + day);
        return (
          <OpenButton
            key={day}
            className="timeline-day"
            role="option"
            aria-selected={index === chosen}
            tabIndex={index === chosen ? 0 : -1}
            data-today={index === 0 || undefined}
            data-monday={date.getDay() === 1 || undefined}
            // A ruler shows no numbers where it is narrow.
            aria-label={count > 0 ? `${longDate(date)}, ${countLabel(count)}` : longDate(date)}
            data-tip={longDate(date)}
            translate="no"
            onClick={() => onChoose(index)}
          >
            {!isLong && <small>{weekdayLetter(date)}</small>}
            <b>{date.getDate()}</b>
            <Dots count={count} />
          </OpenButton>
        );
      })}
    </div>
  );
}

const countLabel = (count: number) => localize(count === 1 ? "1 item" : `${count} items`);

function Dots({ count }: { count: number }) {
  if (count === 0) return <span className="timeline-dots" />;
  return (
    <span className="timeline-dots" role="img" aria-label={countLabel(count)}>
      {Array.from({ length: Math.min(count, mostDots) }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <i key={index} />
      ))}
    </span>
  );
}

/** The day that a key leads to; the arrows go along the line. */
function keyTarget({ key, currentTarget }: KeyboardEvent, from: number, last: number): number | undefined {
  const forwards = getComputedStyle(currentTarget).direction === "rtl" ? -1 : 1;
  const targets: Record<string, number> = {
    ArrowRight: from + forwards,
    ArrowLeft: from - forwards,
    Home: 0,
    End: last,
  };
  const target = targets[key];
  return target === undefined ? undefined : Math.min(last, Math.max(0, target));
}
