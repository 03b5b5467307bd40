import { useEffect, useState } from "react";

export type TickerPrecision = "minute" | "day";

/** One timer tells everything of an add-on the time. */
const subscribers = new Map<(now: Date) => void, TickerPrecision>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Timers may come a little early; by then the next minute has begun for certain. */
const margin = 50;

/** Also where only days count: while a device sleeps its timers stand still, and one for midnight comes hours late. */
const timeToNext = (now: Date) => 60_000 - now.getSeconds() * 1000 - now.getMilliseconds();

let toldOn = "";

/** Sets the timer anew for whoever is there now. */
export function scheduleTicker(): void {
  clearTimeout(timer);
  if (subscribers.size > 0) timer = setTimeout(tick, timeToNext(new Date()) + margin);
}

function tick(): void {
  const now = new Date();
  const isNewDay = now.toDateString() !== toldOn;
  if (isNewDay || Array.from(subscribers.values()).includes("minute")) {
    for (const tell of subscribers.keys()) tell(now);
  }
  toldOn = now.toDateString();
  scheduleTicker();
}

/** While the device slept or the tab was hidden, no timer ran in time. */
function catchUp(): void {
  if (document.visibilityState === "visible") tick();
}

function subscribe(tell: (now: Date) => void, precision: TickerPrecision): () => void {
  if (subscribers.size === 0) {
    document.addEventListener("visibilitychange", catchUp);
    toldOn = new Date().toDateString();
  }
  subscribers.set(tell, precision);
  scheduleTicker();
  return () => {
    subscribers.delete(tell);
    if (subscribers.size === 0) document.removeEventListener("visibilitychange", catchUp);
    scheduleTicker();
  };
}

/** The time, anew with each minute or each day. */
export function useTicker(precision: TickerPrecision): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => subscribe(setNow, precision), [precision]);
  return now;
}
