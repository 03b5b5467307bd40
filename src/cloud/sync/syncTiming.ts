import type { SharedTiming } from "./sharedStream.ts";

/** Everything that the sync engine waits for, in milliseconds. */
export interface SyncTiming {
  /** Calm after an edit before it is sent. */
  pushDebounce: number;
  /** However much is typed, the first unsent edit waits no longer than this. */
  pushMaxDelay: number;
  draftSaveDelay: number;
  afterPictures: number;
  /** Between two looks for blocks that stand on two pages. */
  repeatedBlocks: number;
  presence: number;
  requestTimeout: number;
  firstRetry: number;
  longestRetry: number;
  stream: SharedTiming;
}

export const syncTiming: SyncTiming = {
  pushDebounce: 700,
  pushMaxDelay: 5000,
  draftSaveDelay: 300,
  afterPictures: 1000,
  repeatedBlocks: 10_000,
  presence: 250,
  requestTimeout: 45_000,
  firstRetry: 2000,
  longestRetry: 30_000,
  stream: { idle: 75_000, answer: 10_000, silence: 35_000, firstPause: 1000, longestPause: 30_000 },
};
