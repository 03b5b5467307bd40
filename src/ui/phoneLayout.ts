import { useSyncExternalStore } from "react";

let query: MediaQueryList | undefined;
let paperQuery: MediaQueryList | undefined;
let isNarrow = false;
/** One for all: it is read at each drawing, and making one anew takes longer than the reading. */
const phoneQuery = () => {
  query ??= window.matchMedia("(max-width: 720px)");
  return query;
};

export function isPhoneLayout(): boolean {
  paperQuery ??= window.matchMedia("print");
  // Paper is narrow, too, but what is printed is what the window shows.
  if (!paperQuery.matches) isNarrow = phoneQuery().matches;
  return isNarrow;
}

function subscribe(listener: () => void): () => void {
  phoneQuery().addEventListener("change", listener);
  return () => phoneQuery().removeEventListener("change", listener);
}

/** Whether the window is so narrow that panels lie over the page. */
export function usePhoneLayout(): boolean {
  return useSyncExternalStore(subscribe, isPhoneLayout);
}
