/*
 * Reads the names in an archive from the directory at its end, without unpacking anything. The end
 * record is searched for first, since it says where the directory lies and how many entries it
 * has; the headers there are then walked one by one. Null stands for a missing, misplaced or
 * unreadable directory, while an empty archive gives an empty list.
 */
import { readFileSlice } from "./fileSlices.ts";
import { readU16, readU32, readU64, signatures, withSlashes } from "./zipRecords.ts";

const endRecordLength = 22;
const longestComment = 65_535;
const locatorLength = 20;
const zip64EndRecordLength = 56;
const directoryHeaderLength = 46;
const largestDirectory = 64 * 1024 * 1024;

/** Where an archive lists its entries. */
interface Directory {
  entries: number;
  size: number;
  offset: number;
}

/** The names of an archive's entries by the list at its end, or null when that is missing: the file was cut short. */
export async function listZipEntries(file: Blob): Promise<string[] | null> {
  const directory = await findDirectory(file);
  if (!directory || directory.offset + directory.size > file.size) return null;
  const bytes = await readFileSlice(file, directory.offset, Math.min(directory.size, largestDirectory));
  const names: string[] = [];
  const decoder = new TextDecoder();
  for (let at = 0; names.length < directory.entries && at + directoryHeaderLength <= bytes.length; ) {
    if (readU32(bytes, at) !== signatures.directoryHeader) return null;
    const nameAt = at + directoryHeaderLength;
    const nameLength = readU16(bytes, at + 28);
    names.push(withSlashes(decoder.decode(bytes.subarray(nameAt, nameAt + nameLength))));
    // Name, extra field and comment follow the 46 fixed bytes. With a name of 8 bytes and neither
    // of the others, the header at 0 is followed by one at 54.
    at = nameAt + nameLength + readU16(bytes, at + 30) + readU16(bytes, at + 32);
  }
  return names;
}

async function findDirectory(file: Blob): Promise<Directory | null> {
  const tailLength = endRecordLength + longestComment;
  // In a file shorter than this the start is negative; readFileSlice raises it to 0, and the whole
  // file is the tail.
  const tail = await readFileSlice(file, file.size - tailLength, tailLength);
  let at = tail.length - endRecordLength;
  // Searches backwards, because a comment of up to 65,535 bytes may follow the record.
  while (at >= 0 && readU32(tail, at) !== signatures.endRecord) at--;
  if (at < 0) return null;

  const locatorAt = at - locatorLength;
  if (locatorAt < 0 || readU32(tail, locatorAt) !== signatures.zip64Locator)
    return { entries: readU16(tail, at + 10), size: readU32(tail, at + 12), offset: readU32(tail, at + 16) };
  const record = await readFileSlice(file, readU64(tail, locatorAt + 8), zip64EndRecordLength);
  if (record.length < zip64EndRecordLength || readU32(record, 0) !== signatures.zip64EndRecord) return null;
  return { entries: readU64(record, 32), size: readU64(record, 40), offset: readU64(record, 48) };
}
