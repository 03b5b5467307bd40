/**
 * Files by their path, whose letters may differ in case only. A second file of the same path, from another of the
 * picked archives, gets a path of its own; the same file is kept once.
 */
export class FilesByPath<Value> extends Map<string, Value> {
  readonly #paths = new Map<string, string>();

  constructor(private readonly isSame: (one: Value, other: Value) => boolean) {
    super();
  }

  /** Whether the file is new. */
  add(path: string, file: Value): boolean {
    for (let copy = 1; ; copy++) {
      const ownPath = copy === 1 ? path : path.replace(/(\.[^./]*)?$/, ` (${copy})$1`);
      const key = ownPath.toLowerCase();
      const known = this.#paths.get(key);
      if (known === undefined) {
        this.#paths.set(key, ownPath);
        this.set(ownPath, file);
        return true;
      }
      if (this.isSame(this.get(known) as Value, file)) return false;
    }
  }
}
