import { randomBytes } from "node:crypto";
import { rmSync, statfsSync } from "node:fs";
import { open, rename, stat } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { ApiError } from "./apiError.ts";

const mebibyte = 1024 * 1024;
/** With less than this on the disk, nothing is taken that would make it fuller. */
const keptFree = 32 * mebibyte;
const reserveSize = 16 * mebibyte;

/**
 * Watches over the disk: people must be able to read, sign out and delete when it is full, and the database
 * needs some space even for that. Other programs fill disks, too, so that a file keeps it for then.
 */
export class DiskSpace {
  readonly #folder: string;
  readonly #reserve: string;

  constructor(dataFolder: string) {
    this.#folder = dataFolder;
    this.#reserve = join(dataFolder, "reserve");
    this.#giveReserveAway();
  }

  #free(): number {
    const { bavail, bsize } = statfsSync(this.#folder);
    return bavail * bsize;
  }

  isLow(): boolean {
    return this.#free() < keptFree;
  }

  /** Throws "disk_full" for whatever comes to stay. */
  requireRoom(): void {
    if (this.isLow()) throw new ApiError("disk_full");
  }

  #giveReserveAway(): void {
    if (this.#free() < reserveSize / 2) rmSync(this.#reserve, { force: true });
  }

  /** To be called often: gives the reserve away when the disk is full, and makes it again when there is room. */
  async watch(): Promise<void> {
    this.#giveReserveAway();
    if (this.#free() < keptFree + 2 * reserveSize) return;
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
