/** What is being written may hold the work up for so long. */
const longestWait = 50;

/** Runs once the browser has nothing more urgent to do. Answers how it is called off. */
export function whenIdle(work: () => void): () => void {
  if (typeof requestIdleCallback !== "function") {
    const timer = setTimeout(work);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(work, { timeout: longestWait });
  return () => cancelIdleCallback(request);
}
