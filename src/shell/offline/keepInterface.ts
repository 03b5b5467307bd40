import { desktop, phone } from "../../platform/shell.ts";
import { showVersion } from "./openVersions.ts";

/** Keeps the interface in this browser, so that the next start needs no connection. The shells bring their own. */
export async function keepInterface(): Promise<void> {
  const script = document.querySelector<HTMLScriptElement>('script[type="module"][src]');
  // Pages from insecure addresses have no service workers.
  if (!import.meta.env.PROD || desktop() || phone() || !navigator.serviceWorker || !script) return;
  showVersion(script.src);
  try {
    const { active } = await navigator.serviceWorker.register("/worker.js");
    active?.postMessage("The first screen stands");
  } catch (error) {
    console.warn("Ruvel will not open without a connection", error);
  }
}
