import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { copyWhole } from "../writeWhole.ts";

const keptDays = 7;
const copyName = /^\d{4}-\d\d-\d\d\.json$/;

/** The day as people here count it. */
export const dayOf = (time: Date): string => time.toLocaleDateString("sv");

export const hasDailyCopy = async (folder: string, day: string): Promise<boolean> =>
  (await readdir(folder)).includes(`${day}.json`);

/** Keeps the notes as they are before the first save of a day, and the copies of the last seven such days. */
export async function keepDailyCopy(folder: string, file: string, today: string): Promise<void> {
  const copies = (await readdir(folder)).filter((name) => copyName.test(name)).sort();
  await copyWhole(join(folder, file), join(folder, `${today}.json`));
  const old = copies.slice(0, Math.max(0, copies.length + 1 - keptDays));
  await Promise.all(old.map((name) => rm(join(folder, name))));
}
