import { Z_BUF_ERROR, Z_NO_FLUSH, Z_OK, Z_STREAM_END, ZStream, zlibInflate, zlibInflateInit2 } from "pako";
import type { Bytes } from "../../../model/bytes.ts";
import { ArchiveError } from "./archiveReport.ts";
import type { ByteQueue } from "./byteQueue.ts";
import { hasZeroRun, isEndSignature, readU32, signatures } from "./zipRecords.ts";

const largestPiece = 1024 * 1024;
const inflatedPiece = 65_536;
/** DEFLATE without a wrapper around it. */
const rawDeflate = -15;

/** The bytes of an entry that is stored as it is. */
export async function* storedEntryStream(queue: ByteQueue, size: number): AsyncGenerator<Bytes> {
  for (let left = size; left > 0; ) {
    const piece = await queue.chunk(Math.min(left, largestPiece));
    if (!piece) throw new ArchiveError("truncated");
    left -= piece.length;
    yield piece;
  }
}

/**
 * The unpacked bytes of a DEFLATE entry. Leaves the queue at the first byte behind it, and unpacks no more than
 * it hands out: an entry that grows a thousandfold never stands in memory.
 */
export async function* inflateEntry(queue: ByteQueue): AsyncGenerator<Bytes> {
  const stream = new ZStream();
  zlibInflateInit2(stream, rawDeflate);
  const takeOutput = () => {
    const piece = stream.output.subarray(0, stream.next_out);
    stream.output = new Uint8Array(inflatedPiece);
    stream.next_out = 0;
    stream.avail_out = inflatedPiece;
    return piece;
  };
  stream.output = new Uint8Array(0);
  takeOutput();

  try {
    for (;;) {
      const piece = await queue.chunk(largestPiece);
      if (!piece) throw new ArchiveError("truncated");
      stream.input = piece;
      stream.next_in = 0;
      stream.avail_in = piece.length;
      let hasMore = true;
      while (hasMore) {
        const status = zlibInflate(stream, Z_NO_FLUSH);
        if (status === Z_STREAM_END) {
          queue.unread(piece.subarray(stream.next_in));
          yield takeOutput();
          return;
        }
        if (status !== Z_OK && status !== Z_BUF_ERROR) {
          refuseGap(piece);
          throw new ArchiveError("damaged", stream.msg || "Compressed data is corrupt");
        }
        // A full piece may have left something behind in the decompressor.
        hasMore = stream.avail_out === 0;
        if (hasMore) yield takeOutput();
      }
      // Only now: behind the end of an entry, zeros belong to others.
      refuseGap(piece);
    }
  } catch (error) {
    // What was unpacked before the damage may hold whole files of an archive in this one.
    if (stream.next_out > 0) yield takeOutput();
    throw error;
  }
}

function refuseGap(piece: Bytes): void {
  if (hasZeroRun(piece)) throw new ArchiveError("truncated", "The download has an empty gap here");
}

/** Reads over the record behind an entry's bytes, and answers its checksum. */
export async function readDataDescriptor(queue: ByteQueue, zip64: boolean): Promise<number> {
  const readChecksum = async () => {
    const bytes = await queue.take(4);
    if (bytes.length < 4) throw new ArchiveError("truncated");
    return readU32(bytes, 0);
  };
  const first = await readChecksum();
  const crc = first === signatures.dataDescriptor ? await readChecksum() : first;

  const sizes = await queue.take(16);
  if (sizes.length < 8) throw new ArchiveError("truncated");
  const isRecord = (signature: number) => signature === signatures.localHeader || isEndSignature(signature);
  const areLong = zip64 && sizes.length === 16 && !isRecord(readU32(sizes, 8));
  if (!areLong) queue.unread(sizes.subarray(8));
  return crc;
}
