/** What a run that somebody stopped ends with. Whoever hears of it shows no error. */
export const stopped = (): DOMException => new DOMException("Stopped", "AbortError");

/** Waits for something that cannot be stopped itself, and no longer than the run lasts. */
export function unlessStopped<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(stopped());
    if (signal.aborted) stop();
    signal.addEventListener("abort", stop);
    work.then(resolve, reject).finally(() => signal.removeEventListener("abort", stop));
  });
}
