import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { writeWhole } from "./operations/writeWhole.ts";

/** What the program itself remembers; everything else belongs to the interface or to the rooms. */
export interface ProgramSettings {
  /** Of the interface, as it said last. */
  language?: "en" | "ar";
  /** The server on record, as the interface said last; null for none. */
  server?: string | null;
}

export class SettingsFile {
  readonly #path: string;
  #settings: ProgramSettings = {};
  #writing: Promise<void> = Promise.resolve();

  private constructor(folder: string) {
    this.#path = join(folder, "settings.json");
  }

  static async open(folder: string): Promise<SettingsFile> {
    const file = new SettingsFile(folder);
    // Settings that cannot be read are asked for anew.
    file.#settings = await readFile(file.#path, "utf8")
      .then(JSON.parse)
      .catch(() => ({}));
    return file;
  }

  get settings(): Readonly<ProgramSettings> {
    return this.#settings;
  }

  change(changes: ProgramSettings): Promise<void> {
    this.#settings = { ...this.#settings, ...changes };
    const text = JSON.stringify(this.#settings, null, 2);
    this.#writing = this.#writing.catch(() => {}).then(() => writeWhole(this.#path, text));
    return this.#writing;
  }
}
