import { deflateRaw } from "pako";
import { type Bytes, joinBytes } from "../../../model/bytes.ts";
import { crc32 } from "./crc32.ts";
import { signatures } from "./zipRecords.ts";

/** An entry to pack; its content is a text, bytes, or the entries of an archive inside. */
export interface PackedEntry {
  path: string | Bytes;
  content: string | Uint8Array | readonly PackedEntry[];
  /** Packed as it is. */
  isStored?: boolean;
  /** Its sizes stand behind it: "bare" without a signature before them, "long" in 64 bits. */
  descriptor?: "signed" | "bare" | "long";
  /** Any field may say something else than the truth. */
  method?: number;
  crc?: number;
  flags?: number;
  extra?: Uint8Array;
}

/** Numbers as [width in bytes, value]. */
function numbers(...fields: readonly (readonly [number, number])[]): Bytes {
  const bytes = new Uint8Array(fields.reduce((sum, [width]) => sum + width, 0));
  let at = 0;
  for (const [width, value] of fields) {
    for (let index = 0; index < width; index++) bytes[at++] = Math.floor(value / 256 ** index) % 256;
  }
  return bytes;
}

const toBytes = (text: string): Bytes => new TextEncoder().encode(text);

function contentOf({ content }: PackedEntry): Uint8Array {
  if (typeof content === "string") return toBytes(content);
  return content instanceof Uint8Array ? content : packArchive(content);
}

/** A ZIP archive with its list of entries at the end. */
export function packArchive(entries: readonly PackedEntry[]): Bytes {
  const pieces: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const entry of entries) {
    const whole = contentOf(entry);
    const packed = entry.isStored ? whole : deflateRaw(whole);
    const name = typeof entry.path === "string" ? toBytes(entry.path) : entry.path;
    const extra = entry.extra ?? new Uint8Array(0);
    const crc = entry.crc ?? crc32(whole);
    const flags = entry.flags ?? 0x0800 + (entry.descriptor ? 8 : 0);
    const method = entry.method ?? (entry.isStored ? 0 : 8);
    const sizes = [
      [4, entry.descriptor ? 0 : crc],
      [4, entry.descriptor ? 0 : packed.length],
      [4, entry.descriptor ? 0 : whole.length],
      [2, name.length],
      [2, extra.length],
    ] as const;
    const kind = [
      [2, flags],
      [2, method],
      [4, 0],
    ] as const;
    const record = joinBytes(
      numbers([4, signatures.localHeader], [2, 20], ...kind, ...sizes),
      name,
      extra,
      packed,
      descriptorOf(entry, crc, packed.length, whole.length),
    );
    const header = numbers(
      [4, signatures.directoryHeader],
      [4, 20],
      ...kind,
      ...sizes,
      [2, 0],
      [8, 0],
      [4, offset],
    );
    directory.push(header, name, extra);
    pieces.push(record);
    offset += record.length;
  }
  const list = joinBytes(...directory);
  const count = entries.length;
  const end = numbers(
    [4, signatures.endRecord],
    [4, 0],
    [2, count],
    [2, count],
    [4, list.length],
    [4, offset],
    [2, 0],
  );
  return joinBytes(...pieces, list, end);
}

function descriptorOf({ descriptor }: PackedEntry, crc: number, packed: number, whole: number): Uint8Array {
  if (!descriptor) return new Uint8Array(0);
  const width = descriptor === "long" ? 8 : 4;
  const record = numbers([4, crc], [width, packed], [width, whole]);
  return descriptor === "bare" ? record : joinBytes(numbers([4, signatures.dataDescriptor]), record);
}

/** Bytes in pieces, as a file is read. */
export async function* inPieces(bytes: Bytes, length = 65_536): AsyncGenerator<Bytes> {
  for (let at = 0; at < bytes.length; at += length) yield bytes.subarray(at, at + length);
}
