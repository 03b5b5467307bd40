import { sha256OfText } from "../../model/media/dataUrls.ts";
import { mapItems, mapJsonStrings } from "../../model/media/jsonStrings.ts";
import { dataUrlPattern, mediaRefPattern } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";

/** Where pictures are kept beside a stored workspace, each under the hash of its data URL's text. */
export interface MediaBackend {
  has(hash: string): Promise<boolean>;
  put(hash: string, dataUrl: string): Promise<void>;
}

/**
 * Moves pictures and recordings out of values that are stored as text. Each one is hashed and offered
 * to the device once; later saves walk only the records that changed since.
 */
export class MediaStore {
  readonly #backend: MediaBackend;
  /** References of the data URLs that the backend holds. */
  readonly #known = new Map<string, MediaRef>();
  /** Results for records whose every data URL was known. */
  readonly #done = new WeakMap<object, unknown>();

  constructor(backend: MediaBackend) {
    this.#backend = backend;
  }

  /** The value with a reference in place of every data URL; rejects when one cannot be stored. */
  async prepare<Value>(value: Value): Promise<Value> {
    // Pages without a secure origin have no hashing: their pictures stay inline.
    if (!globalThis.crypto?.subtle) return value;
    for (const dataUrl of this.#findNew(value)) {
      const hash = await sha256OfText(dataUrl);
      if (!(await this.#backend.has(hash))) await this.#backend.put(hash, dataUrl);
      this.#known.set(dataUrl, `norvi-media:${hash}`);
    }
    return this.strip(value);
  }

  /** The same without waiting: data URLs that are not stored yet stay inline. */
  strip<Value>(value: Value): Value {
    return this.#strip(value).value as Value;
  }

  #strip(value: unknown): { value: unknown; complete: boolean } {
    if (typeof value === "string") return this.#stripText(value);
    if (typeof value !== "object" || value === null) return { value, complete: true };
    if (this.#done.has(value)) return { value: this.#done.get(value), complete: true };

    let complete = true;
    const stripped = mapItems(value, (item) => {
      const result = this.#strip(item);
      complete &&= result.complete;
      return result.value;
    });
    if (complete) this.#done.set(value, stripped);
    return { value: stripped, complete };
  }

  #stripText(text: string): { value: string; complete: boolean } {
    if (!text.includes("data:")) return { value: text, complete: true };
    let complete = true;
    const value = text.replace(dataUrlPattern, (dataUrl) => {
      const ref = this.#known.get(dataUrl);
      complete &&= ref !== undefined;
      return ref ?? dataUrl;
    });
    return { value, complete };
  }

  #findNew(value: unknown, found = new Set<string>()): Set<string> {
    if (typeof value === "string") {
      if (!value.includes("data:")) return found;
      for (const [dataUrl] of value.matchAll(dataUrlPattern))
        if (!this.#known.has(dataUrl)) found.add(dataUrl);
    } else if (typeof value === "object" && value !== null && !this.#done.has(value)) {
      for (const item of Object.values(value)) this.#findNew(item, found);
    }
    return found;
  }
}

/** Puts pictures back where their references stand. One that cannot be read keeps its reference. */
export async function resolveMediaRefs<Value>(
  value: Value,
  read: (hash: string) => Promise<string>,
): Promise<Value> {
  const hashes = new Set<string>();
  mapJsonStrings(value, (text) => {
    if (text.includes("norvi-media:"))
      for (const match of text.matchAll(mediaRefPattern)) hashes.add(match[1] ?? "");
    return text;
  });
  if (hashes.size === 0) return value;

  const pictures = new Map<string, string>();
  const load = async (hash: string) => {
    try {
      pictures.set(hash, await read(hash));
    } catch (error) {
      console.error("Picture missing", hash, error);
    }
  };
  await Promise.all([...hashes].map(load));
  return mapJsonStrings(value, (text) =>
    text.includes("norvi-media:")
      ? text.replace(mediaRefPattern, (ref, hash: string) => pictures.get(hash) ?? ref)
      : text,
  );
}
