import { unreachableProvider } from "./providerErrors.ts";
import { stopped } from "./stopped.ts";

/** Answers of providers that are busy, or fail for a moment. */
const retryStatuses: ReadonlySet<number> = new Set([408, 429, 500, 502, 503, 504, 529]);
const longestWait = 20;

function pause(seconds: number, signal: AbortSignal | null | undefined): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(stopped());
    };
    const timer = setTimeout(() => {
      signal?.removeEventListener("abort", stop);
      resolve();
    }, seconds * 1000);
    if (signal?.aborted) stop();
    else signal?.addEventListener("abort", stop, { once: true });
  });
}

/** Sends a request again while the provider is busy or out of reach. The last answer comes as it is. */
export async function fetchWithRetry(url: string, init: RequestInit, tries = 3): Promise<Response> {
  for (let attempt = 1; ; attempt++) {
    const isLast = attempt >= tries;
    let wait = 2 ** attempt;
    try {
      const response = await fetch(url, init);
      if (isLast || !retryStatuses.has(response.status)) return response;
      const asked = Number(response.headers.get("retry-after"));
      if (asked > 0) wait = Math.min(asked, longestWait);
      void response.body?.cancel();
    } catch (error) {
      if (init.signal?.aborted) throw stopped();
      if (isLast) throw new Error(unreachableProvider, { cause: error });
    }
    await pause(wait, init.signal);
  }
}
