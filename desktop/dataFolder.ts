/*
 * Chooses the data folder: the given path made absolute, or else the platform's usual place.
 */
import { homedir } from "node:os";
import { join, resolve } from "node:path";

/** Where the program keeps everything, unless it is told otherwise. */
export function dataFolder(chosen: string | undefined, env = process.env): string {
  if (chosen !== undefined) return resolve(chosen);
  if (process.platform === "win32") return join(env.APPDATA ?? join(homedir(), "AppData/Roaming"), "Ruvel");
  if (process.platform === "darwin") return join(homedir(), "Library/Application Support/Ruvel");
  // Unlike `??`, `||` also passes over an empty variable.
  return join(env.XDG_DATA_HOME || join(homedir(), ".local/share"), "ruvel");
}
