import { createHash } from "node:crypto";
import { readdir, readFile, rm, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { checked } from "../forms.ts";
import { DiskFile } from "../hostOperations.ts";
import { makeFolder, writeWhole } from "../writeWhole.ts";

const day = 24 * 60 * 60 * 1000;
const mediaRef = /norvi-media:([0-9a-f]{64})/g;

/** The hashes of all pictures that a text names. */
export const picturesIn = (text: string): Set<string> =>
  new Set(Array.from(text.matchAll(mediaRef), ([, hash = ""]) => hash));

const isThere = (path: string) =>
  stat(path).then(
    (file) => file.isFile(),
    () => false,
  );

/** The pictures beside the notes: each is the text of a data URL, under the hash of that text. */
export class Pictures {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  #pathOf(hash: string): string {
    checked(hash, "hash");
    return join(this.#folder, hash.slice(0, 2), hash);
  }

  async has(hash: string): Promise<boolean> {
    return isThere(this.#pathOf(hash));
  }

  async put(hash: string, dataUrl: Uint8Array): Promise<void> {
    const path = this.#pathOf(hash);
    const isRight = createHash("sha256").update(dataUrl).digest("hex") === hash;
    if (!isRight) throw new Error(desktopFailures.refused.message);
    await makeFolder(dirname(path));
    await writeWhole(path, dataUrl);
  }

  /** Those of the pictures that are there. */
  async find(hashes: Iterable<string>): Promise<Record<string, DiskFile>> {
    const found: Record<string, DiskFile> = {};
    const look = async (hash: string) => {
      if (await this.has(hash)) found[hash] = new DiskFile(this.#pathOf(hash));
    };
    await Promise.all(Array.from(hashes, look));
    return found;
  }

  /**
   * Throws away what none of the texts names. Only while no window is open: undoing could still bring a picture
   * back. What was stored within a day stays in any case.
   */
  async cleanUp(texts: readonly string[]): Promise<void> {
    const used = new Set<string>();
    for (const path of texts) for (const hash of picturesIn(await readFile(path, "utf8"))) used.add(hash);
    for (const start of await readdir(this.#folder).catch(() => [])) {
      for (const hash of await readdir(join(this.#folder, start)).catch(() => [])) {
        const path = join(this.#folder, start, hash);
        const isOld = (await stat(path)).mtimeMs < Date.now() - day;
        if (isOld && !used.has(hash)) await rm(path);
      }
    }
  }
}
