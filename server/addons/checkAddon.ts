/*
 * Decides whether an add-on's folder holds what its manifest claims. The manifest is parsed and
 * held against a shape first, then against the folder it lies in, then against its own list of
 * files, and last each listed file is read and compared by size and digest. The first mismatch
 * throws, so a returned manifest has passed all of it. Files that are not listed are not looked
 * at.
 */
import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";

/** A path within the folder of the add-on. */
const path = z.string().regex(/^(?!\.{1,2}(\/|$))[\w.-]+(\/(?!\.{1,2}(\/|$))[\w.-]+)*$/);

/**
 * Loose objects let unknown keys through, and these stay in the manifest that is returned.
 */
const manifestShape = z.looseObject({
  id: z.string().regex(/^[a-z0-9-]{3,40}$/),
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  name: z.string(),
  description: z.string(),
  author: z.string(),
  engines: z.looseObject({ addonApi: z.int() }),
  platforms: z.array(z.enum(["desktop", "web"])),
  main: path,
  styles: z.array(path).optional(),
  icon: path.optional(),
  contributes: z.looseObject({}),
  size: z.looseObject({ install: z.int() }),
  files: z.record(path, z.object({ sha256: z.string().regex(/^[0-9a-f]{64}$/), size: z.int() })),
});

export type Manifest = z.infer<typeof manifestShape>;

/** Reads the add-on in a folder. It throws with what is wrong when it is not as its manifest says. */
export async function checkAddon(folder: string, id: string, version: string): Promise<Manifest> {
  const text = await readFile(join(folder, "manifest.json"), "utf8");
  const read = manifestShape.safeParse(JSON.parse(text));
  if (!read.success) throw new Error(`its manifest is wrong at ${read.error.issues[0]?.path.join(".")}`);
  const manifest = read.data;
  if (manifest.id !== id || manifest.version !== version) throw new Error("it belongs into another folder");
  const { main, styles = [], icon, files } = manifest;
  // These must be listed too, or they would escape the comparison below.
  for (const named of [main, ...styles, ...(icon ? [icon] : [])])
    if (!Object.hasOwn(files, named)) throw new Error(`its list of files lacks ${named}`);
  for (const [name, { sha256, size }] of Object.entries(files)) {
    const bytes = await readFile(join(folder, name)).catch(() => null);
    // A file that cannot be read gives undefined here, which equals no size, so it is refused like
    // a changed one. The digest is worked out only when the size fits.
    if (bytes?.length !== size || createHash("sha256").update(bytes).digest("hex") !== sha256)
      throw new Error(`${name} is not what the manifest says`);
  }
  return manifest;
}
