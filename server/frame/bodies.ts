import type { IncomingMessage } from "node:http";
import { Readable } from "node:stream";
import { constants, createGunzip, createGzip } from "node:zlib";
import { ApiError, systemCodeOf } from "./apiError.ts";

/** Packing less than this costs more time than it saves. */
const worthPacking = 100 * 1024;
/** From here on an answer is sent piece by piece: putting it together would hold everybody up. */
const largeAnswer = 4 * 1024 * 1024;

/** The bytes of a request's body; what was compressed comes unpacked, piece by piece. */
export async function* bodyPieces(incoming: IncomingMessage): AsyncGenerator<Buffer, void> {
  const encoding = incoming.headers["content-encoding"]?.trim().toLowerCase() || "identity";
  if (encoding === "identity") {
    // Leaving in the middle must not break the connection: the answer still has to go out.
    yield* incoming.iterator({ destroyOnReturn: false });
    return;
  }
  if (encoding !== "gzip") throw new ApiError("bad_request");
  const unpacking = createGunzip({ chunkSize: 64 * 1024 });
  const breakOff = (error: Error) => void unpacking.destroy(error);
  incoming.once("error", breakOff);
  try {
    yield* incoming.pipe(unpacking);
  } catch (error) {
    const isDamaged = systemCodeOf(error).startsWith("Z_");
    throw isDamaged ? new ApiError("bad_request") : error;
  } finally {
    incoming.off("error", breakOff);
  }
}

const copiedAtOnce = 1024 * 1024;

/** Puts pieces together. Taking the memory for large ones at once would hold everybody up. */
export function* joinPieces(pieces: Buffer[]): Generator<undefined, Buffer> {
  const whole = Buffer.allocUnsafe(lengthOf(pieces));
  let at = 0;
  for (const piece of pieces) {
    for (let from = 0; from < piece.length; from += copiedAtOnce) {
      at += piece.copy(whole, at, from, from + copiedAtOnce);
      yield;
    }
  }
  return whole;
}

/** Joins small pieces: thousands of them would be compressed or written one by one. */
export function* largerPieces(pieces: Buffer[]): Generator<Buffer, void> {
  let [from, size] = [0, 0];
  for (const [at, piece] of pieces.entries()) {
    size += piece.length;
    if (size < copiedAtOnce && at < pieces.length - 1) continue;
    const group = pieces.slice(from, at + 1);
    // Copying a large one would hold everybody up.
    if (piece.length < copiedAtOnce) yield Buffer.concat(group);
    else yield* group;
    [from, size] = [at + 1, 0];
  }
}

const lengthOf = (pieces: Buffer[]) => pieces.reduce((sum, piece) => sum + piece.length, 0);

/** Stronger levels take twice the time for a few hundredths. */
const packing = { level: 4, chunkSize: 64 * 1024 };
/** Nothing repeats in sealed text: there looking for it takes most of the time. */
const packingSealed = { ...packing, level: 1, strategy: constants.Z_HUFFMAN_ONLY };

/** The body and headers of an answer made of pieces, packed where that is worth it and its receiver can unpack it. */
export function packedBody(
  pieces: Buffer[],
  acceptEncoding: string | undefined,
  isSealed = false,
): { body: Uint8Array<ArrayBuffer> | ReadableStream; headers: Record<string, string> } {
  const size = lengthOf(pieces);
  const isPacked = size > worthPacking && /\bgzip\b(?!\s*;\s*q=0(\.0*)?\s*(,|$))/i.test(acceptEncoding ?? "");
  if (!isPacked && size <= largeAnswer) return { body: Buffer.concat(pieces), headers: {} };
  const source = Readable.from(largerPieces(pieces));
  const stream = isPacked ? source.pipe(createGzip(isSealed ? packingSealed : packing)) : source;
  return {
    body: Readable.toWeb(stream) as ReadableStream,
    headers: isPacked ? { "Content-Encoding": "gzip" } : {},
  };
}
