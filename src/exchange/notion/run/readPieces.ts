import { type Bytes, joinBytes } from "../../../model/bytes.ts";
import { pausesForUi, throwIfAborted } from "./pauses.ts";
import { createTemporaryFile, type TemporaryFile } from "./temporaryFiles.ts";
import { notSaved, type Skipped, tooLarge } from "./uploadWithRetry.ts";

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

/** A file to be stored. Whoever has stored it discards it. */
export interface GatheredFile {
  content: Blob;
  discard(): Promise<void>;
}

const keepsNothing = async () => {};
/** Longer files go to the disk, in pieces of this length. */
const partLength = 4 * 1024 * 1024;

/** All bytes as a file, or why there is none: then they are read to their end, and none is kept. */
export async function gatherFile(
  data: AsyncIterable<Bytes>,
  type: string,
  limit: number,
): Promise<GatheredFile | Skipped> {
  let pieces: Bytes[] = [];
  let [size, waiting] = [0, 0];
  let large: TemporaryFile | undefined;
  let failure: Skipped | undefined;
  const writePart = async () => {
    large ??= await createTemporaryFile();
    await large.write(joinBytes(...pieces));
    pieces = [];
    waiting = 0;
  };
  const fail = async (reason: Skipped) => {
    failure = reason;
    pieces = [];
    await large?.discard().catch(() => {});
  };

  try {
    for await (const piece of data) {
      if (failure) continue;
      size += piece.length;
      waiting += piece.length;
      pieces.push(piece);
      if (size > limit) await fail(tooLarge);
      else if (waiting >= partLength) await writePart().catch(() => fail(notSaved));
    }
  } catch (error) {
    await fail(notSaved);
    throw error;
  }
  if (failure) return failure;
  if (!large) return { content: new Blob(pieces, { type }), discard: keepsNothing };
  const { finish, discard } = large;
  try {
    await writePart();
    const file = await finish();
    return { content: type ? file.slice(0, file.size, type) : file, discard };
  } catch {
    await fail(notSaved);
    return notSaved;
  }
}
