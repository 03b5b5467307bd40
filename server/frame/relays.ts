import { minute } from "./clock.ts";
import type { Request } from "./context.ts";

/** Models think, and services listen to long recordings, without a word. */
export const longestSilence = 10 * minute;

/** Requests that wait for an answer from a service outside. */
export class Relays {
  readonly #open = new Set<AbortController>();

  /**
   * Lets a request be quiet for long. The signal that comes back belongs into the call to the service: it ends that
   * when the asker hangs up, and when this server closes.
   */
  begin({ env: { outgoing } }: Request): AbortSignal {
    const call = new AbortController();
    this.#open.add(call);
    outgoing.setTimeout(longestSilence);
    outgoing.once("close", () => {
      this.#open.delete(call);
      call.abort();
    });
    return call.signal;
  }

  end(): void {
    for (const call of this.#open) call.abort();
  }
}
