import { useInsertionEffect, useRef, useState } from "react";

/**
 * The same functions for as long as the caller is on screen, each calling the one given last: what only
 * gets callbacks is then never drawn on their account. The names are those of the first call.
 */
export function useStableCallbacks<Callbacks extends object>(callbacks: Callbacks): Callbacks {
  const latest = useRef(callbacks);
  useInsertionEffect(() => {
    latest.current = callbacks;
  });
  const [stable] = useState(() => {
    const names = Object.keys(callbacks) as (keyof Callbacks)[];
    const caller =
      (name: keyof Callbacks) =>
      (...values: unknown[]) =>
        (latest.current[name] as ((...values: unknown[]) => unknown) | undefined)?.(...values);
    return Object.fromEntries(names.map((name) => [name, caller(name)])) as Callbacks;
  });
  return stable;
}
