import { closeSync, openSync, writeSync } from "node:fs";
import { deflateRawSync } from "node:zlib";
import { crc32 } from "../src/exchange/notion/archive/crc32.ts";
import { signatures } from "../src/exchange/notion/archive/zipRecords.ts";

const idOf = (number: number) => number.toString(16).padStart(32, "0");

const writeAt = (file: number, bytes: Buffer, position: number) =>
  writeSync(file, bytes, 0, bytes.length, position);

/** Entries with a content, and attached files of which only the length is written down. */
type Write = (path: string, content: string | { zeros: number }) => void;

/**
 * Writes an export of thousands of pages and gigabytes of files. It takes hardly any room: the files are holes of
 * the archive, which read as zeros. Each is a byte longer than the one before it, so that no two are the same.
 */
export function writeLargeExport(
  path: string,
  { pages, databases, files, fileLength }: Record<"pages" | "databases" | "files" | "fileLength", number>,
): void {
  const archive = openSync(path, "w");
  let offset = 0;
  const directory: Buffer[] = [];
  let zeros = { length: fileLength, crc: crc32(new Uint8Array(fileLength)) };
  const write: Write = (name, content) => {
    const isText = typeof content === "string";
    const whole = isText ? Buffer.from(content) : Buffer.alloc(0);
    const packed = isText ? deflateRawSync(whole) : whole;
    const length = isText ? packed.length : content.zeros;
    if (!isText && zeros.length < length)
      zeros = { length, crc: crc32(new Uint8Array(length - zeros.length), zeros.crc) };
    const header = Buffer.alloc(30);
    header.writeUInt32LE(signatures.localHeader);
    header.writeUInt16LE(0x0800, 6);
    header.writeUInt16LE(isText ? 8 : 0, 8);
    header.writeUInt32LE(isText ? crc32(whole) : zeros.crc, 14);
    header.writeUInt32LE(length, 18);
    header.writeUInt32LE(isText ? whole.length : length, 22);
    header.writeUInt16LE(Buffer.byteLength(name), 26);
    writeAt(archive, Buffer.concat([header, Buffer.from(name), packed]), offset);
    offset += header.length + Buffer.byteLength(name) + length;
    const listed = Buffer.alloc(46);
    listed.writeUInt32LE(signatures.directoryHeader);
    listed.writeUInt16LE(Buffer.byteLength(name), 28);
    directory.push(listed, Buffer.from(name));
  };

  const rowsOfEach = Math.floor(pages / 2 / databases);
  const ordinaryPages = pages - rowsOfEach * databases;
  const text = "A sentence with **bold** words and a [link](https://example.com).\n\n- an entry\n\n".repeat(
    20,
  );
  let filesLeft = files;
  for (let number = 0; number < ordinaryPages; number++) {
    const page = `Page ${number} ${idOf(number)}`;
    write(`${page}.md`, `# Page ${number}\n\n${text}`);
    for (let count = Math.ceil(filesLeft / (ordinaryPages - number)); count > 0; count--) {
      write(`${page}/${count}.${count % 2 ? "png" : "pdf"}`, { zeros: fileLength + files - filesLeft });
      filesLeft--;
    }
  }
  for (let number = 0; number < databases; number++) {
    const name = `Page ${number} ${idOf(number)}/Tasks ${idOf(1e6 + number)}`;
    const rows = Array.from({ length: rowsOfEach }, (_, row) => `Task ${row},Done,"March ${row + 1}, 2026"`);
    write(`${name}_all.csv`, ["Name,Status,Due", ...rows].join("\n"));
    for (let row = 0; row < rowsOfEach; row++)
      write(
        `${name}/Task ${row} ${idOf(2e6 + number * rowsOfEach + row)}.md`,
        `# Task ${row}\n\nStatus: Done\nDue: March ${row + 1}, 2026\n\n${text}`,
      );
  }
  writeAt(archive, endOf(directory, offset), offset);
  closeSync(archive);
}

/** The list of entries with the records of large archives behind it. Of each entry it says the name alone. */
function endOf(directory: readonly Buffer[], offset: number): Buffer {
  const list = Buffer.concat(directory);
  const record = Buffer.alloc(56);
  record.writeUInt32LE(signatures.zip64EndRecord);
  record.writeBigUInt64LE(BigInt(directory.length / 2), 32);
  record.writeBigUInt64LE(BigInt(list.length), 40);
  record.writeBigUInt64LE(BigInt(offset), 48);
  const locator = Buffer.alloc(20);
  locator.writeUInt32LE(signatures.zip64Locator);
  locator.writeBigUInt64LE(BigInt(offset + list.length), 8);
  const end = Buffer.alloc(22);
  end.writeUInt32LE(signatures.endRecord);
  return Buffer.concat([list, record, locator, end]);
}
