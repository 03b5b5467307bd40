import { randomBytes } from "node:crypto";
import { rmSync, statfsSync, statSync } from "node:fs";
import { open, rename, stat } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import type { Database } from "better-sqlite3";
import type { Id } from "../../src/api/contract/records.ts";
import { ApiError } from "./apiError.ts";
import type { ServerLog } from "./serverLog.ts";

const mebibyte = 1024 * 1024;
/** From here on the log warns, long before anything is refused. */
const scarce = 1024 * mebibyte;
/** With less than this on the disk, nothing is taken that would make it fuller. */
const keptFree = 32 * mebibyte;
/** What is left for notes alone: pictures, copies and whatever else comes to stay have to leave it. */
const keptForNotes = 128 * mebibyte;
/** From here on nobody writes more notes than are left for all others: no account can fill the disk alone. */
const sharedOut = 256 * mebibyte;
/** Whoever wrote less lately can throw pages away even on a full disk. */
const trashRoom = mebibyte;
const reserveSize = 16 * mebibyte;

/** Why somebody may write no more notes: the disk is full, or the workspace. */
export interface Fullness {
  reason: "disk_full" | "notes_full";
  /** So many bytes more pages may take all the same on their way into the trash. */
  trashRoom: number;
}

/** Bytes by which the database's file grows once its log is moved into it. */
function growthOf(db: Database): number {
  const [pages, size] = ["page_count", "page_size"].map(
    (name) => db.pragma(name, { simple: true }) as number,
  );
  return Math.max(0, (pages as number) * (size as number) - statSync(db.name).size);
}

/**
 * Watches over the disk: people must be able to read, sign out and delete when it is full, and the database
 * needs some space even for that. Other programs fill disks, too, so that a file keeps it for then.
 */
export class DiskSpace {
  readonly #folder: string;
  readonly #reserve: string;
  /** The free space that the log was told last; none while there is enough. */
  #told = Number.POSITIVE_INFINITY;
  /** Bytes of notes by who wrote them, since there was enough for everybody or the server started. */
  readonly #written = new Map<Id, number>();
  #db: Database | null = null;

  constructor(
    dataFolder: string,
    private readonly log: ServerLog,
  ) {
    this.#folder = dataFolder;
    this.#reserve = join(dataFolder, "reserve");
    this.#giveReserveAway();
  }

  /** To be called once the database is open. */
  reckonWith(db: Database): void {
    this.#db = db;
  }

  /** Bytes that are left on the disk, without those that the database is yet to take. */
  free(): number {
    const { bavail, bsize } = statfsSync(this.#folder);
    return bavail * bsize - (this.#db ? growthOf(this.#db) : 0);
  }

  /** Counts notes that somebody wrote; negative when they are gone. */
  countNotes(userId: Id, bytes: number): void {
    this.#written.set(userId, Math.max(0, (this.#written.get(userId) ?? 0) + bytes));
  }

  /** Why somebody may write no more notes; null while they may. */
  fullnessFor(userId: Id): Fullness | null {
    const free = this.free();
    if (free >= sharedOut) this.#written.clear();
    const written = this.#written.get(userId) ?? 0;
    if (free >= keptFree && written <= free) return null;
    return { reason: "disk_full", trashRoom: Math.max(0, trashRoom - written) };
  }

  /** Whether there is more than the notes of people may need. */
  hasRoom(): boolean {
    return this.free() >= keptForNotes;
  }

  /** Throws "disk_full" for whatever comes to stay, except for notes. */
  requireRoom(): void {
    if (!this.hasRoom()) throw new ApiError("disk_full");
  }

  #giveReserveAway(): void {
    if (this.free() < reserveSize / 2) rmSync(this.#reserve, { force: true });
  }

  /** Writes that the disk runs low, and again whenever half of the rest is gone. */
  #warn(): void {
    const free = this.free();
    if (free > 2 * scarce) this.#told = Number.POSITIVE_INFINITY;
    if (free >= Math.min(scarce, this.#told / 2)) return;
    this.#told = free;
    const left = `The disk runs low: ${Math.floor(free / mebibyte)} MiB are left for ${this.#folder}.`;
    this.log.write(free < keptFree ? `${left} Nothing new is taken until there is room.` : left);
  }

  /** To be called often: gives the reserve away when the disk is full, and makes it again when there is room. */
  async watch(): Promise<void> {
    this.#warn();
    this.#giveReserveAway();
    if (this.free() < keptFree + 2 * reserveSize) return;
    const isThere = await stat(this.#reserve).catch(() => null);
    if (isThere) return;
    const unfinished = `${this.#reserve}.new`;
    const file = await open(unfinished, "w");
    try {
      // Some file systems take no room for a file of zeros.
      const piece = await promisify(randomBytes)(mebibyte);
      for (let size = 0; size < reserveSize; size += piece.length) await file.write(piece);
    } finally {
      await file.close();
    }
    await rename(unfinished, this.#reserve);
  }
}
