import { randomBytes } from "node:crypto";
import { readdir, readFile, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { checked, cleanFileName, hasForm } from "../forms.ts";
import { DiskFile, type GivenFile } from "../hostOperations.ts";
import { copyWhole, makeFolder, unfinishedEnding, writeWhole } from "../writeWhole.ts";

/**
 * The program's own store of files: each lies under its own name in a folder named after its id, so that other
 * programs show it well. Copies of cloud files are found by a second name, the hash of their reference with their
 * ending; that hash need not fit the bytes.
 */
export class KeptFiles {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Where a file lies, by its id or its cached name. */
  async find(id: unknown): Promise<string> {
    const fileId = hasForm(id, "cachedName") ? await this.#idOfCached(id) : id;
    if (!hasForm(fileId, "fileId")) throw new Error(desktopFailures.missingFile.message);
    const names = await readdir(join(this.#folder, fileId)).catch(() => []);
    const name = names.find((one) => !one.endsWith(unfinishedEnding));
    if (name === undefined) throw new Error(desktopFailures.missingFile.message);
    return join(this.#folder, fileId, name);
  }

  async #idOfCached(name: string): Promise<string | null> {
    return readFile(join(this.#folder, "cached", name), "utf8").catch(() => null);
  }

  /** Keeps a copy; it is complete when this resolves. */
  async keep(name: string, file: GivenFile): Promise<{ fileId: string; name: string; size: number }> {
    const fileId = `file_${randomBytes(16).toString("hex")}`;
    try {
      const size = await this.#write(fileId, cleanFileName(name), file);
      return { fileId, name, size };
    } catch (error) {
      await rm(join(this.#folder, fileId), { recursive: true, force: true });
      throw error;
    }
  }

  async #write(fileId: string, name: string, file: GivenFile): Promise<number> {
    const folder = join(this.#folder, fileId);
    const path = join(folder, name);
    await makeFolder(folder);
    if (file instanceof DiskFile) await copyWhole(file.path, path);
    else await writeWhole(path, file);
    // The same file may have had another name before.
    for (const other of await readdir(folder)) if (other !== name) await rm(join(folder, other));
    return (await stat(path)).size;
  }

  /** Keeps the copy of a cloud file. The same hash again has the same id, and new bytes. */
  async cache(hash: string, name: string, file: GivenFile): Promise<string> {
    const [ending = ""] = /\.[a-z0-9]{1,10}$/.exec(String(name).toLowerCase()) ?? [];
    const cachedName = checked(hash, "hash") + ending;
    const known = await this.#idOfCached(cachedName);
    if (hasForm(known, "fileId")) {
      await this.#write(known, cleanFileName(name), file);
      return known;
    }
    const { fileId } = await this.keep(name, file);
    await makeFolder(join(this.#folder, "cached"));
    await writeWhole(join(this.#folder, "cached", cachedName), fileId);
    return fileId;
  }
}
