import type { Breathe } from "../archive/unpacking.ts";

/** With what a cancelled import ends. */
export const importCancelled = () => new DOMException("The import was cancelled", "AbortError");

const reasonOf = (signal: AbortSignal): unknown => signal.reason ?? importCancelled();

export function throwIfAborted(signal: AbortSignal): void {
  if (signal.aborted) throw reasonOf(signal);
}

/** Fails as soon as the signal says so, whatever the promise does then. */
export function orAborted<Result>(promise: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(reasonOf(signal));
    if (signal.aborted) abort();
    signal.addEventListener("abort", abort, { once: true });
    promise.then(resolve, reject).finally(() => signal.removeEventListener("abort", abort));
  });
}

export async function waitOrAbort(milliseconds: number, signal: AbortSignal): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const time = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, milliseconds);
  });
  await orAborted(time, signal).finally(() => clearTimeout(timer));
}

/** Lets the interface draw and listen. Not by a timer: in a window behind others those come once a second. */
export function yieldToUi(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

const longestWork = 24;

/** Pauses for the interface whenever it was held up for longer than a frame or two. */
export function pausesForUi(): Breathe {
  let last = performance.now();
  return () => {
    if (performance.now() - last <= longestWork) return undefined;
    return yieldToUi().then(() => {
      last = performance.now();
    });
  };
}
