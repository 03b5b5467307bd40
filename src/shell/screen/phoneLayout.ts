import { useSyncExternalStore } from "react";

const phoneQuery = () => window.matchMedia("(max-width: 720px)");

export const isPhoneLayout = () => phoneQuery().matches;

function subscribe(listener: () => void): () => void {
  const query = phoneQuery();
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}

/** Whether the window is so narrow that panels lie over the page. */
export function usePhoneLayout(): boolean {
  return useSyncExternalStore(subscribe, isPhoneLayout);
}
