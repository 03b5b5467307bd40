import type { AddonContext } from "../../api/addonApi.ts";
import { morningTimes } from "./highlightReminders.ts";

type Storage = Pick<AddonContext, "storage">;

const key = "morning";

export type MorningTime = (typeof morningTimes)[number] | "";

/** When this device tells the day's first passage; empty when it does not. */
export function morningTime({ storage }: Storage): MorningTime {
  const stored = storage.get(key);
  return morningTimes.find((time) => time === stored) ?? "";
}

export const setMorningTime = ({ storage }: Storage, time: MorningTime) => storage.set(key, time);
