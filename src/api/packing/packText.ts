import { gzipText } from "./gzipText.ts";

/**
 * Compresses a text on a thread of its own: browsers do this work on the thread that asks for it, and several
 * megabytes would hold up whoever is typing.
 */
export async function packText(text: string): Promise<Blob> {
  if (typeof Worker === "undefined") return gzipText(text);
  const thread = new Worker(new URL("./packingThread.ts", import.meta.url), { type: "module" });
  try {
    return await new Promise<Blob>((resolve, reject) => {
      thread.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data);
      thread.onerror = reject;
      thread.postMessage(text);
    });
  } catch {
    // Its code could not be fetched, such as after an update of the server.
    return gzipText(text);
  } finally {
    thread.terminate();
  }
}
