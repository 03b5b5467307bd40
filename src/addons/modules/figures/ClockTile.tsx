import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { ShareBar } from "../art/ShareBar.tsx";
import { longDate } from "../dates/dayTexts.ts";
import type { ModuleTileProps } from "../tileProps.ts";
import "./figures.css";

const timeIn = (now: Date, timeZone?: string) =>
  now.toLocaleTimeString(undefined, { hour: "2-digit", minute: "2-digit", timeZone });

/** A clock somewhere else; none for a zone that the browser does not know. */
function zoneClock(now: Date, zone: string | undefined): { city: string; time: string } | undefined {
  if (!zone) return undefined;
  try {
    return { city: zone.slice(zone.lastIndexOf("/") + 1).replaceAll("_", " "), time: timeIn(now, zone) };
  } catch {
    return undefined;
  }
}

export function ClockTile({ now, data }: ModuleTileProps) {
  // By the clock: a day on which it is changed is an hour shorter or longer.
  const passed = (now.getHours() * 60 + now.getMinutes()) / 1440;
  const zone = zoneClock(now, data.options?.zone);
  return (
    <div className="clock-tile">
      <p className="tile-figure">{timeIn(now)}</p>
      <p className="tile-quiet clock-date">{longDate(now)}</p>
      <ShareBar share={passed} />
      <p className="tile-faint clock-foot">
        <span>{strings.dayPassed(Math.round(passed * 100))}</span>
        {zone && (
          <span className="clock-zone">
            <bdi>{zone.city}</bdi>
            {` · ${zone.time}`}
          </span>
        )}
      </p>
    </div>
  );
}
