import { type Bytes, joinBytes } from "../../../model/bytes.ts";
import { pausesForUi, throwIfAborted } from "./pauses.ts";

/** The bytes of a picked file in pieces, with pauses for the interface. */
export async function* readFileChunks(
  file: Blob,
  signal: AbortSignal,
  onRead: (length: number) => void = () => {},
): AsyncGenerator<Bytes> {
  const reader = file.stream().getReader();
  const breathe = pausesForUi();
  try {
    for (;;) {
      throwIfAborted(signal);
      await breathe();
      const { done, value } = await reader.read();
      if (done) return;
      onRead(value.length);
      yield value;
    }
  } finally {
    await reader.cancel();
  }
}

/** All bytes, or null when there are more than the limit: then they are read to their end, and none is kept. */
export async function gatherBytes(data: AsyncIterable<Bytes>, limit: number): Promise<Bytes | null> {
  let pieces: Bytes[] = [];
  let size = 0;
  for await (const piece of data) {
    size += piece.length;
    if (size <= limit) pieces.push(piece);
    else pieces = [];
  }
  return size <= limit ? joinBytes(...pieces) : null;
}

const partLength = 4 * 1024 * 1024;

/** The same as a file that the browser keeps where it likes: large ones go to the disk, not into memory. */
export async function gatherBlob(
  data: AsyncIterable<Bytes>,
  type: string,
  limit: number,
): Promise<Blob | null> {
  let parts: BlobPart[] = [];
  let [size, waiting] = [0, 0];
  for await (const piece of data) {
    size += piece.length;
    if (size > limit) {
      parts = [];
      continue;
    }
    parts.push(piece);
    waiting += piece.length;
    if (waiting < partLength) continue;
    parts = [new Blob(parts)];
    waiting = 0;
  }
  return size <= limit ? new Blob(parts, { type }) : null;
}
