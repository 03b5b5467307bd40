import { useEffect, useState } from "react";
import { formatLocalDay } from "../model/dateValues.ts";
import type { Unsubscribe } from "../platform/desktopBridge.ts";

/** While a device sleeps its timers stand still: so nobody waits for midnight by one alone. */
const lookEvery = 60_000;

const listeners = new Set<(now: Date) => void>();
let timer: ReturnType<typeof setInterval> | undefined;

function tell(): void {
  const now = new Date();
  for (const listener of [...listeners]) listener(now);
}

/** Tells the time once a minute, and to whoever comes back to this page at once. */
export function followClock(listener: (now: Date) => void): Unsubscribe {
  if (listeners.size === 0) {
    timer = setInterval(tell, lookEvery);
    document.addEventListener("visibilitychange", tell);
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearInterval(timer);
    document.removeEventListener("visibilitychange", tell);
  };
}

/** This day as "YYYY-MM-DD", also after a night with the page open. */
export function useToday(): string {
  const [today, setToday] = useState(() => formatLocalDay(new Date()));
  useEffect(() => followClock((now) => setToday(formatLocalDay(now))), []);
  return today;
}
