import { createHash } from "node:crypto";
import { mkdir, readdir, readFile, rename, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { AddonManifest } from "../../../src/platform/addonManifest.ts";
import type { Done, InstalledAddon } from "../../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { hasForm } from "../forms.ts";
import { type AddonOperations, DiskFile, type Host, type HostRoom } from "../hostOperations.ts";
import { unfinishedEnding, writeWhole } from "../writeWhole.ts";

type Installed = Record<string, InstalledAddon>;
type Files = NonNullable<AddonManifest["files"]>;

/** A failure whose message people read. */
class Refused extends Error {}

/** The entry of a catalogue, if a desktop program can install it: code of an add-on runs with all rights. */
function findEntry(catalog: unknown, id: string): AddonManifest & { files: Files } {
  const { addons } = Object(catalog) as { addons?: unknown };
  const entry = (Array.isArray(addons) ? addons : []).find((one) => Object(one).id === id) as
    | AddonManifest
    | undefined;
  if (!entry) throw new Refused(desktopFailures.unknownAddon.message);
  const { version, platforms, main, styles = [], icon, files } = entry;
  const named = [main, ...(Array.isArray(styles) ? styles : [null]), ...(icon === undefined ? [] : [icon])];
  const isSound =
    hasForm(version, "version") &&
    Array.isArray(platforms) &&
    platforms.includes("desktop") &&
    typeof files === "object" &&
    files !== null &&
    Object.entries(files).every(
      ([path, file]) =>
        hasForm(path, "addonPath") && hasForm(file?.sha256, "hash") && Number.isInteger(file.size),
    ) &&
    named.every((path) => typeof path === "string" && Object.hasOwn(files, path));
  if (!isSound) throw new Refused(desktopFailures.wrongAddon.message);
  return { ...entry, files };
}

/** Fetches a file that must be just as the catalogue says; of a longer one no more than that is read. */
async function fetchFile(address: string, { sha256, size }: Files[string]): Promise<Buffer> {
  const answer = await fetch(address, { redirect: "error", signal: AbortSignal.timeout(60_000) });
  const parts: Uint8Array[] = [];
  let length = 0;
  for await (const part of (answer.ok && answer.body) || []) {
    length += part.length;
    if (length > size) break;
    parts.push(part);
  }
  const bytes = Buffer.concat(parts);
  const isRight = length === size && createHash("sha256").update(bytes).digest("hex") === sha256;
  if (!isRight) throw new Refused(desktopFailures.wrongAddon.message);
  return bytes;
}

/** Add-ons that were fetched from the server on record. */
export async function openAddons({ folder: dataFolder, log }: Host): Promise<HostRoom<AddonOperations>> {
  const folder = join(dataFolder, "addons");
  const indexPath = join(folder, "index.json");
  await mkdir(folder, { recursive: true, mode: 0o700 });
  let installed: Installed = await readFile(indexPath, "utf8")
    .then(JSON.parse)
    .catch(() => ({}));
  await removeOthers(folder, installed);
  /** What pages may ask for by "<id>/<version>": older versions, too, as long as a window may run them. */
  const offered = new Map(
    Object.entries(installed).map(([id, { version, manifest }]) => [`${id}/${version}`, manifest]),
  );
  /** Changes run one after the other. */
  let last: Promise<unknown> = Promise.resolve();

  const change = (next: (now: Installed) => Promise<Installed> | Installed): Promise<void> => {
    const changing = last.then(async () => {
      const result = await next(installed);
      await writeWhole(indexPath, JSON.stringify(result));
      installed = result;
    });
    last = changing.catch(() => {});
    return changing;
  };

  async function install(server: string, id: string, now: Installed): Promise<Installed> {
    const answer = await fetch(`${server}/api/addons/registry`, {
      redirect: "error",
      signal: AbortSignal.timeout(15_000),
    });
    const { body } = (await answer.json()) as { body: string };
    const manifest = findEntry(JSON.parse(body), id);
    const { version, files } = manifest;
    const unfinished = join(folder, `${id}-${version}${unfinishedEnding}`);
    try {
      await rm(unfinished, { recursive: true, force: true });
      for (const [path, file] of Object.entries(files)) {
        const address = `${server}/addons/${id}/${version}/${path}`;
        const bytes = await fetchFile(address, file);
        await mkdir(dirname(join(unfinished, path)), { recursive: true, mode: 0o700 });
        await writeWhole(join(unfinished, path), bytes);
      }
      const place = join(folder, id, version);
      await mkdir(dirname(place), { recursive: true, mode: 0o700 });
      await rm(place, { recursive: true, force: true });
      await rename(unfinished, place);
    } finally {
      await rm(unfinished, { recursive: true, force: true });
    }
    offered.set(`${id}/${version}`, manifest);
    return { ...now, [id]: { version, enabled: now[id]?.enabled ?? true, manifest } };
  }

  return {
    connect: (window) => ({
      list: async () => installed,
      async install(server, id): Promise<Done> {
        try {
          if (!hasForm(id, "addonId")) throw new Refused(desktopFailures.unknownAddon.message);
          const known = (await window.server())?.replace(/\/+$/, "");
          if (!known || String(server).replace(/\/+$/, "") !== known)
            throw new Refused(desktopFailures.refused.message);
          await change((now) => install(known, id, now));
          return { ok: true };
        } catch (error) {
          if (error instanceof Refused) return { ok: false, error: error.message };
          log("installing an add-on", error);
          const isFull = (error as NodeJS.ErrnoException).code === "ENOSPC";
          return {
            ok: false,
            error: (isFull ? desktopFailures.fullDisk : desktopFailures.noCatalog).message,
          };
        }
      },
      uninstall: (id) =>
        change(async (now) => {
          const { [id]: gone, ...others } = now;
          return gone ? others : now;
        }),
      setEnabled: (id, enabled) =>
        change((now) => {
          const addon = Object.hasOwn(now, id) ? now[id] : undefined;
          return addon ? { ...now, [id]: { ...addon, enabled: enabled === true } } : now;
        }),
    }),
    async fileAt(path) {
      const [, id = "", version = "", file = ""] = /^\/addons\/([^/]+)\/([^/]+)\/(.+)$/.exec(path) ?? [];
      const files = offered.get(`${id}/${version}`)?.files ?? {};
      return Object.hasOwn(files, file) ? new DiskFile(join(folder, id, version, file)) : null;
    },
  };
}

/** Throws away what is not installed any more; a window of the last run may have used it until its end. */
async function removeOthers(folder: string, installed: Installed): Promise<void> {
  for (const id of await readdir(folder)) {
    if (id === "index.json") continue;
    const { version } = (Object.hasOwn(installed, id) && installed[id]) || {};
    if (!version) await rm(join(folder, id), { recursive: true, force: true });
    else
      for (const other of await readdir(join(folder, id)))
        if (other !== version) await rm(join(folder, id, other), { recursive: true, force: true });
  }
}
