import type { Bytes } from "../../../model/bytes.ts";

/** Some bytes of a picked file; fewer at its end. */
export async function readFileSlice(file: Blob, start: number, length: number): Promise<Bytes> {
  const from = Math.max(0, start);
  return new Uint8Array(await file.slice(from, from + length).arrayBuffer());
}
