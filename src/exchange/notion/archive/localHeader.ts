import { ArchiveError } from "./archiveReport.ts";
import type { ByteQueue } from "./byteQueue.ts";
import { inZip64, isEndSignature, readU16, readU32, readU64, signatures, withSlashes } from "./zipRecords.ts";

/** What stands before the bytes of an entry. */
export interface LocalEntryHeader {
  name: string;
  /** 0 for bytes as they are, 8 for DEFLATE. */
  method: number;
  /** Sizes and checksum stand behind the bytes. */
  descriptor: boolean;
  crc: number;
  compressedSize: number;
  zip64: boolean;
}

const headerLength = 30;
const isEncrypted = 0x0001;
const hasDescriptor = 0x0008;
const isUtf8 = 0x0800;

/** The next header, or "end" when the entries are over. */
export async function readLocalHeader(queue: ByteQueue): Promise<LocalEntryHeader | "end"> {
  const header = await queue.take(headerLength);
  if (header.length < 4) throw new ArchiveError("truncated");
  const signature = readU32(header, 0);
  if (isEndSignature(signature)) return "end";
  if (signature !== signatures.localHeader) {
    const isEmptySpace = header.every((byte) => byte === 0);
    throw new ArchiveError(isEmptySpace ? "truncated" : "damaged", "No file header where one was expected");
  }
  if (header.length < headerLength) throw new ArchiveError("truncated");
  const [nameLength, extraLength] = [readU16(header, 26), readU16(header, 28)];
  const name = await queue.take(nameLength);
  const extra = await queue.take(extraLength);
  if (name.length < nameLength || extra.length < extraLength) throw new ArchiveError("truncated");
  const flags = readU16(header, 6);
  if (flags & isEncrypted) throw new ArchiveError("unsupported", "This archive is password-protected");

  const isLarge = { packed: readU32(header, 18) === inZip64, whole: readU32(header, 22) === inZip64 };
  const zip64 = readZip64Sizes(extra, isLarge);
  return {
    name: withSlashes(decodeName(name, (flags & isUtf8) !== 0)),
    method: readU16(header, 8),
    descriptor: (flags & hasDescriptor) !== 0,
    crc: readU32(header, 14),
    compressedSize: zip64?.compressedSize ?? readU32(header, 18),
    zip64: zip64 !== null,
  };
}

/** The record for large entries, or null; it holds only the sizes that the header has no room for. */
function readZip64Sizes(
  extra: Uint8Array,
  isLarge: { packed: boolean; whole: boolean },
): { compressedSize?: number } | null {
  let found: { compressedSize?: number } | null = null;
  for (let at = 0; at + 4 <= extra.length; at += 4 + readU16(extra, at + 2)) {
    if (readU16(extra, at) !== 0x0001) continue;
    found ??= {};
    const end = Math.min(at + 4 + readU16(extra, at + 2), extra.length);
    const sizeAt = at + 4 + (isLarge.whole ? 8 : 0);
    if (isLarge.packed && sizeAt + 8 <= end) found.compressedSize = readU64(extra, sizeAt);
  }
  return found;
}

/**
 * Some programs write UTF-8 without saying so. What is valid as such is hardly ever meant otherwise: names of any
 * script then match the links to them.
 */
function decodeName(name: Uint8Array, mustBeUtf8: boolean): string {
  if (mustBeUtf8) return new TextDecoder().decode(name);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(name);
  } catch {
    return new TextDecoder("windows-1252").decode(name);
  }
}
