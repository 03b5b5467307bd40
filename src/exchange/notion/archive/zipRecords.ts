/** How the records of a ZIP archive begin, as `readU32` reads it. */
export const signatures = {
  localHeader: 0x04034b50,
  directoryHeader: 0x02014b50,
  endRecord: 0x06054b50,
  zip64EndRecord: 0x06064b50,
  zip64Locator: 0x07064b50,
  dataDescriptor: 0x08074b50,
} as const;

const endSignatures: readonly number[] = [
  signatures.directoryHeader,
  signatures.endRecord,
  signatures.zip64EndRecord,
];

/** Stands in a 32-bit field whose value is in the ZIP64 record. */
export const inZip64 = 0xffffffff;

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

export const readU16 = (bytes: Uint8Array, at: number) => viewOf(bytes).getUint16(at, true);
export const readU32 = (bytes: Uint8Array, at: number) => viewOf(bytes).getUint32(at, true);
/** Exact up to 2^53, which is enough for any file. */
export const readU64 = (bytes: Uint8Array, at: number) =>
  readU32(bytes, at) + readU32(bytes, at + 4) * 2 ** 32;

/** Whether a record begins here that stands behind the last entry. */
export const isEndSignature = (signature: number) => endSignatures.includes(signature);

/** Some programs write the separators of another system. */
export const withSlashes = (path: string) => path.replaceAll("\\", "/");

const gapStep = 512;

/**
 * Whether the bytes hold a run of so many zeros, as a download manager leaves them where nothing arrived. Looks
 * at one byte in 512 until these promise a run, so it costs almost nothing.
 */
export function hasZeroRun(bytes: Uint8Array, window = 65_536): boolean {
  let count = 0;
  for (let at = 0; at < bytes.length; at += gapStep) {
    count = bytes[at] === 0 ? count + 1 : 0;
    if (count * gapStep < window) continue;
    const stretch = bytes.subarray(Math.max(0, at + 1 - window), at + 1);
    if (stretch.every((byte) => byte === 0)) return true;
    count = 0;
  }
  return false;
}
