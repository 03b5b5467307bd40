import type { Bytes } from "../../../model/bytes.ts";
import { ArchiveError, type ArchiveReport } from "./archiveReport.ts";
import { ByteQueue } from "./byteQueue.ts";
import { crc32 } from "./crc32.ts";
import { inflateEntry, readDataDescriptor, storedEntryStream } from "./entryData.ts";
import { type LocalEntryHeader, readLocalHeader } from "./localHeader.ts";
import { isNestedArchive } from "./pickedFiles.ts";
import { type Breathe, Unpacking } from "./unpacking.ts";

/** A file of an archive. */
export interface ArchiveEntry {
  /** Its name, behind the folder of the archive that holds it. */
  path: string;
  /** Its bytes in pieces; fails with an `ArchiveError` where the archive is damaged. */
  data: AsyncIterable<Bytes>;
}

type OnEntry = (entry: ArchiveEntry) => Promise<void>;

/** How deep archives are read within archives: an export needs two, and a crafted one may contain itself. */
const deepestArchive = 4;

/**
 * Reads an archive from its first byte on, without ever looking back, and hands out its files one after the
 * other. Damage ends it with a report, never with an error: what came before stays. Reports of the archives
 * within it follow its own.
 */
export async function readZipStream(
  source: AsyncIterable<Bytes>,
  onEntry: OnEntry,
  name = "",
  reports: ArchiveReport[] = [],
  breathe: Breathe = () => undefined,
): Promise<ArchiveReport[]> {
  const unpacking = new Unpacking(breathe);
  const pieces = unpacking.countPacked(source);
  try {
    return await new ArchiveReader(onEntry, reports, unpacking, 1).read(pieces, name);
  } finally {
    // What stands behind the last entry stays unread.
    await pieces.return(undefined);
  }
}

class ArchiveReader {
  constructor(
    private readonly onEntry: OnEntry,
    private readonly reports: ArchiveReport[],
    private readonly unpacking: Unpacking,
    private readonly depth: number,
  ) {}

  async read(source: AsyncIterable<Bytes>, name: string): Promise<ArchiveReport[]> {
    const report: ArchiveReport = {
      name,
      complete: false,
      entries: 0,
      checksumFailures: [],
      unreadable: [],
    };
    this.reports.push(report);
    const folder = name.slice(0, name.lastIndexOf("/") + 1);
    const queue = new ByteQueue(source[Symbol.asyncIterator]());
    let current = "";
    try {
      for (;;) {
        const header = await readLocalHeader(queue);
        if (header === "end") break;
        this.unpacking.countEntry();
        current = header.name;
        await this.#readEntry(queue, header, folder, report);
        current = "";
      }
      report.complete = true;
    } catch (error) {
      if (!(error instanceof ArchiveError)) throw error;
      report.stopped = { reason: error.reason };
      if (current) report.stopped.at = folder + current;
      if (error.detail) report.stopped.detail = error.detail;
    }
    return this.reports;
  }

  async #readEntry(
    queue: ByteQueue,
    header: LocalEntryHeader,
    folder: string,
    report: ArchiveReport,
  ): Promise<void> {
    const path = folder + header.name;
    if (header.method !== 0 && header.method !== 8) {
      if (header.descriptor)
        throw new ArchiveError("unsupported", `Unknown compression (method ${header.method})`);
      for await (const _piece of storedEntryStream(queue, header.compressedSize));
      report.unreadable.push(path);
      return;
    }
    if (header.method === 0 && header.descriptor)
      throw new ArchiveError("unsupported", "Stored entry without a size");

    const isArchive =
      !header.name.startsWith("__MACOSX/") && this.depth < deepestArchive && isNestedArchive(header.name);
    const pieces =
      header.method === 8 ? inflateEntry(queue) : storedEntryStream(queue, header.compressedSize);
    const data = new EntryData(this.unpacking.countUnpacked(pieces), !isArchive);
    await this.#handOut(header.name, path, data, isArchive);
    await data.drain();

    const crc = header.descriptor ? await readDataDescriptor(queue, header.zip64) : header.crc;
    if (!isArchive && crc !== data.crc) report.checksumFailures.push(path);
    report.entries++;
  }

  async #handOut(name: string, path: string, data: EntryData, isArchive: boolean): Promise<void> {
    if (isArchive)
      await new ArchiveReader(this.onEntry, this.reports, this.unpacking, this.depth + 1).read(data, path);
    else if (!name.endsWith("/") && !name.startsWith("__MACOSX/")) await this.onEntry({ path, data });
  }
}

/** The bytes of one entry on their way to whoever wants them. What that one leaves, the reader reads. */
class EntryData implements AsyncIterableIterator<Bytes> {
  /** The checksum of all that was read. */
  crc = 0;
  #failure: { error: unknown } | null = null;

  constructor(
    private readonly pieces: AsyncIterator<Bytes>,
    private readonly isSummed: boolean,
  ) {}

  // Without "return": a loop that is left early must not end the pieces behind it.
  [Symbol.asyncIterator](): this {
    return this;
  }

  async next(): Promise<IteratorResult<Bytes>> {
    if (this.#failure) throw this.#failure.error;
    try {
      const next = await this.pieces.next();
      if (!next.done && this.isSummed) this.crc = crc32(next.value, this.crc);
      return next;
    } catch (error) {
      this.#failure = { error };
      throw error;
    }
  }

  /** Reads what is left; fails as the entry did, also when its reader kept that to itself. */
  async drain(): Promise<void> {
    for await (const _piece of this);
  }
}
