/**
 * Damage of an archive: "truncated" when its data ends or turns into empty space before its end, "damaged"
 * when bytes are there but wrong, "unsupported" when it uses something that Ruvel cannot read.
 */
export class ArchiveError extends Error {
  constructor(
    readonly reason: "truncated" | "damaged" | "unsupported",
    /** A sentence for people. */
    readonly detail?: string,
  ) {
    super(detail ?? reason);
  }
}

/** What became of one archive. */
export interface ArchiveReport {
  /** The picked file, or the path of an archive within one. */
  name: string;
  /** Whether its end was reached. */
  complete: boolean;
  /** How many entries were read to their end. */
  entries: number;
  /** Entries whose bytes are not those that were packed; they were handed out all the same. */
  checksumFailures: string[];
  /** Entries that were passed over, since they are packed in a way that Ruvel cannot read. */
  unreadable: string[];
  stopped?: {
    reason: ArchiveError["reason"];
    /** The entry that was being read. */
    at?: string;
    detail?: string;
  };
}
