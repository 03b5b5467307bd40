/*
 * Gzips each text posted to this worker and posts back the Blob.
 */
import { gzipText } from "./gzipText.ts";

self.onmessage = async ({ data }: MessageEvent<string>) => self.postMessage(await gzipText(data));
