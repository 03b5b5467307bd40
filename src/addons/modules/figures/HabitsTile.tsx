import { dayNumber } from "../../../database/engine/modules/dates/calendarDays.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { CountedText } from "../art/CountedText.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import "./figures.css";

/** How many days in a row a habit was kept, and every day of some weeks. */
export function HabitsTile({ result, now, label }: ModuleTileProps) {
  if (result.shape !== "days") return null;
  return (
    <div className="habits-tile">
      <div className="habits-streak">
        <span className="tile-figure tile-count">
          <CountedText count={`${result.streak}`} unit={strings.dayStreak} />
        </span>
        <span className="tile-faint habits-best">{strings.best(result.best)}</span>
      </div>
      {label && (
        <div className="tile-name" dir="auto">
          {label}
        </div>
      )}
      <HabitGrid kept={result.done} weeks={result.weeks} today={dayNumber(now)} />
    </div>
  );
}

/** A column for each week from Monday to Sunday; the last one is the present week. */
function HabitGrid({ kept, weeks, today }: { kept: readonly string[]; weeks: number; today: number }) {
  const keptDays = new Set(kept);
  // The first of all days, from which these numbers count, was a Thursday.
  const monday = today - ((today + 3) % 7) - 7 * (weeks - 1);
  return (
    <div className="habits-grid" aria-hidden="true">
      {Array.from({ length: weeks * 7 }, (_, index) => {
        const number = monday + index;
        const day = formatLocalDay(new Date(1970, 0, 1 + number));
        const state = number > today ? "later" : keptDays.has(day) ? "kept" : undefined;
        return <i key={day} data-day={state} data-tip={day} />;
      })}
    </div>
  );
}
