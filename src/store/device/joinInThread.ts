/** Other tabs read the last save in this time. Afterwards they would have to read the whole. */
const headStart = 300;

/**
 * Joins a value with what changed in it, on a thread of its own: that takes seconds where there are many notes. When
 * it fails, for want of room or code, nothing has changed.
 */
export async function joinInThread(key: string): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, headStart));
  const thread = new Worker(new URL("./joiningThread.ts", import.meta.url), { type: "module" });
  try {
    await new Promise<void>((resolve, reject) => {
      thread.onmessage = ({ data: failure }: MessageEvent<string | null>) =>
        failure === null ? resolve() : reject(new Error(failure));
      thread.onerror = reject;
      thread.postMessage(key);
    });
  } finally {
    thread.terminate();
  }
}
