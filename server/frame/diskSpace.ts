import { randomBytes } from "node:crypto";
import { rmSync, statfsSync } from "node:fs";
import { open, rename, stat } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { ApiError } from "./apiError.ts";
import type { ServerLog } from "./serverLog.ts";

const mebibyte = 1024 * 1024;
/** From here on the log warns, long before anything is refused. */
const scarce = 1024 * mebibyte;
/** With less than this on the disk, nothing is taken that would make it fuller. */
const keptFree = 32 * mebibyte;
/** What is left for notes alone: pictures, copies and whatever else comes to stay have to leave it. */
const keptForNotes = 128 * mebibyte;
/** From here on nobody gets more who holds more than is left for all others: no account can fill the disk alone. */
const sharedOut = 256 * mebibyte;
const reserveSize = 16 * mebibyte;

/** Why nothing more is taken from somebody: the disk or their workspace is full, of files or of notes alone. */
export type Fullness = "disk_full" | "storage_full" | "notes_full";

/**
 * Watches over the disk: people must be able to read, sign out and delete when it is full, and the database
 * needs some space even for that. Other programs fill disks, too, so that a file keeps it for then.
 */
export class DiskSpace {
  readonly #folder: string;
  readonly #reserve: string;
  /** The free space that the log was told last; none while there is enough. */
  #told = Number.POSITIVE_INFINITY;

  constructor(
    dataFolder: string,
    private readonly log: ServerLog,
  ) {
    this.#folder = dataFolder;
    this.#reserve = join(dataFolder, "reserve");
    this.#giveReserveAway();
  }

  /** Bytes that are left on the disk. */
  free(): number {
    const { bavail, bsize } = statfsSync(this.#folder);
    return bavail * bsize;
  }

  /** Whether somebody who holds so many bytes already may not write more notes. */
  isLow(held = 0): boolean {
    const free = this.free();
    return free < keptFree || (free < sharedOut && held > free);
  }

  /** Whether there is more than the notes of people may need. */
  hasRoom(): boolean {
    return !this.isLow() && this.free() >= keptForNotes;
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
