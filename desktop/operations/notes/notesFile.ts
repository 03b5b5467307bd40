import { randomUUID } from "node:crypto";
import { copyFile, link, readdir, readFile, rename, rm, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { withChanges } from "../../../src/model/merge/patchBeside.ts";
import type { StoredChanges } from "../../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { goesOnFrom, type LeftWords } from "../../../src/platform/leftWords.ts";
import { DiskFile, type StoredFiles } from "../hostOperations.ts";
import { makeFolder, syncFolder, unfinishedEnding, writeWhole } from "../writeWhole.ts";
import { dayOf, hasDailyCopy, keepDailyCopy } from "./dailyCopies.ts";
import { picturesIn } from "./pictures.ts";

const wholeName = "workspace.json";
const changesName = "workspace.changes.json";

/** What lies beside the whole on the disk. */
interface ChangesFile extends StoredChanges {
  /** The hash of the whole that they belong to: somebody may have put another one there since. */
  of: string;
  trail?: readonly string[];
}

/** A file with the words that a closing window left: its time, which puts them in order, and its save. */
const leftName = /^left-\d+-([\w-]+)\.json$/;

interface LeftFile extends LeftWords {
  name: string;
}

/** What is known of the stored value. */
interface State {
  isThere: boolean;
  trail: readonly string[];
  /** The save that stored the whole; nothing when it had no name. */
  wholeSave: string | undefined;
  changes: StoredChanges | undefined;
}

const nothing: State = { isThere: false, trail: [], wholeSave: undefined, changes: undefined };

/** Off this program's thread: with years of notes it takes a while. */
async function hashOf(bytes: Uint8Array): Promise<string> {
  return Buffer.from(await crypto.subtle.digest("SHA-256", bytes as Uint8Array<ArrayBuffer>)).toString("hex");
}

const isMissing = (error: unknown) => (error as NodeJS.ErrnoException).code === "ENOENT";

async function readIfThere<Found>(reading: Promise<Found>): Promise<Found | null> {
  try {
    return await reading;
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

/** Tells a file from every other one that was or will be under its name; null when there is none. */
async function markOf(path: string): Promise<string | null> {
  const file = await readIfThere(stat(path, { bigint: true }));
  return file && `${file.ino} ${file.size} ${file.mtimeNs}`;
}

/** How long a window may take to read the whole. */
const readingTime = 60_000;

/** One stored value: the whole, and beside it what changed since. All that is done to it happens in order. */
export class NotesFile {
  readonly #folder: string;
  readonly #readingFolder: string;
  /** Workspaces of people have copies of the last days; what is kept beside them has not. */
  readonly #hasCopies: boolean;
  #state: State | null = null;
  /** The whole that the state tells of. */
  #mark: string | null = null;
  #wholeHash: string | null = null;
  /** What the whole names. */
  #wholePictures: ReadonlySet<string> | null = null;
  /** What windows left and nobody has joined yet, the oldest first. */
  #left: readonly LeftFile[] = [];
  #copiedOn = "";
  #last: Promise<unknown> = Promise.resolve();
  /** Since it was last loaded or stored: what a closing window still says of it is not wanted. */
  #isDeleted = false;

  /** `readingFolder` is for what windows are reading just now. */
  constructor(folder: string, readingFolder: string, hasCopies: boolean) {
    this.#folder = folder;
    this.#readingFolder = readingFolder;
    this.#hasCopies = hasCopies;
  }

  get path(): string {
    return join(this.#folder, wholeName);
  }

  get #changesPath(): string {
    return join(this.#folder, changesName);
  }

  #inOrder<Result>(run: (state: State) => Promise<Result>): Promise<Result> {
    const next = this.#last.then(async () => {
      const state = await this.#current().catch((cause) => {
        throw new Error(desktopFailures.unreadableNotes.message, { cause });
      });
      return run(state);
    });
    this.#last = next.catch(() => {});
    return next;
  }

  /** People may put a copy back at any time: what was known of another whole no longer counts then. */
  async #current(): Promise<State> {
    const mark = await markOf(this.path);
    if (this.#state && mark === this.#mark) return this.#state;
    this.#wholeHash = null;
    this.#wholePictures = null;
    const found = await this.#look();
    // Gone without having been deleted here: windows that still hold it go on from it, and write it whole.
    const state = found.isThere ? found : { ...found, trail: this.#state?.trail ?? [] };
    this.#state = state;
    this.#mark = mark;
    return state;
  }

  /** What an earlier run of the program left, or somebody else. */
  async #look(): Promise<State> {
    const names = await readIfThere(readdir(this.#folder));
    const unfinished = names?.filter((name) => name.endsWith(unfinishedEnding)) ?? [];
    await Promise.all(unfinished.map((name) => rm(join(this.#folder, name))));
    this.#left = await Promise.all(
      (names ?? []).sort().flatMap((name) => {
        const [, save] = leftName.exec(name) ?? [];
        return save === undefined ? [] : this.#readLeft(name, save);
      }),
    );
    const isThere = (await readIfThere(stat(this.path))) !== null;
    if (!isThere) return nothing;
    const text = await readIfThere(readFile(this.#changesPath));
    if (text) {
      const { of, trail, ...changes } = JSON.parse(text.toString()) as ChangesFile;
      if (of === (await this.#hashOfWhole()))
        return {
          isThere,
          trail: trail ?? [changes.save, changes.whole],
          wholeSave: changes.whole,
          changes,
        };
    }
    const save = `save_${randomUUID()}`;
    return { isThere, trail: [save], wholeSave: save, changes: undefined };
  }

  async #readLeft(name: string, save: string): Promise<LeftFile> {
    return { name, save, text: await readFile(join(this.#folder, name), "utf8") };
  }

  async #hashOfWhole(): Promise<string> {
    this.#wholeHash ??= await hashOf(await readFile(this.path));
    return this.#wholeHash;
  }

  async #picturesOfWhole(): Promise<ReadonlySet<string>> {
    this.#wholePictures ??= picturesIn(await readFile(this.path, "latin1"));
    return this.#wholePictures;
  }

  /** Makes the first `load` quick. */
  lookThrough(): Promise<void> {
    return this.#inOrder(async ({ isThere }) => {
      if (isThere) await this.#picturesOfWhole();
    });
  }

  load(known: readonly string[]): Promise<Omit<StoredFiles, "pictures"> & { hashes: Set<string> }> {
    return this.#inOrder(async ({ isThere, trail, wholeSave, changes }) => {
      this.#isDeleted = false;
      const left = this.#left.map(({ save, text }) => ({ save, text }));
      const hashes = picturesIn([changes?.patch, ...left.map(({ text }) => text)].join());
      if (!isThere) return { trail, whole: null, left, hashes };
      if (wholeSave !== undefined && known.includes(wholeSave)) return { trail, changes, left, hashes };
      const pictures = await this.#picturesOfWhole();
      return {
        trail,
        whole: await this.#wholeToRead(),
        changes,
        left,
        hashes: new Set([...hashes, ...pictures]),
      };
    });
  }

  /** The whole of this moment under a name of its own: while a window reads it, another one may save. */
  async #wholeToRead(): Promise<DiskFile> {
    const path = join(this.#readingFolder, randomUUID());
    // Some disks know no second names.
    await link(this.path, path).catch(() => copyFile(this.path, path));
    setTimeout(() => void rm(path, { force: true }), readingTime).unref();
    return new DiskFile(path);
  }

  trail(): Promise<readonly string[]> {
    return this.#inOrder(async ({ trail }) => [...this.#left.map(({ save }) => save).reverse(), ...trail]);
  }

  #goesOn({ trail: [stored] }: State, trail: readonly string[]): boolean {
    return goesOnFrom(trail, stored, (save) => this.#left.some((left) => left.save === save));
  }

  /** Stores a value whole, or deletes it; false when it does not go on from the stored state. */
  save(value: Uint8Array | null, trail?: readonly string[]): Promise<boolean> {
    return this.#inOrder(async (state) => {
      if (trail && !this.#goesOn(state, trail)) return false;
      if (value === null) {
        await this.#delete();
        this.#isDeleted = true;
        this.#state = nothing;
        this.#mark = null;
        this.#left = [];
      } else {
        await this.#writeWhole(state, value, trail);
        await this.#forgetLeft(trail);
      }
      return true;
    });
  }

  /** All of it at once, with its copies: what stood in the way of an end would be back at the next start. */
  async #delete(): Promise<void> {
    const away = join(this.#readingFolder, randomUUID());
    await readIfThere(rename(this.#folder, away));
    await syncFolder(dirname(this.#folder));
    await rm(away, { recursive: true, force: true });
  }

  /** The same for what changed; false also when the whole is another one by now. */
  saveChanges({ whole, save, patch }: StoredChanges, trail: readonly string[]): Promise<boolean> {
    return this.#inOrder(async (state) => {
      if (!state.isThere || !this.#goesOn(state, trail) || state.wholeSave !== whole) return false;
      await this.#keepCopy(state);
      // The copy takes up what had changed, and so the whole may have another name now.
      if (this.#state?.wholeSave !== whole) return false;
      await this.#putChanges({ ...state, trail }, { whole, save, patch });
      await this.#forgetLeft(trail);
      return true;
    });
  }

  async #putChanges(state: State, changes: StoredChanges): Promise<void> {
    const { trail } = state;
    const file: ChangesFile = { ...changes, of: await this.#hashOfWhole(), trail };
    await writeWhole(this.#changesPath, JSON.stringify(file));
    this.#state = { ...state, changes };
  }

  /** Words that a window left are merged by what they were written on: the next start must know the stored state by name. */
  async #keepNames(state: State): Promise<void> {
    const [save] = state.trail;
    if (state.changes || save === undefined || state.wholeSave === undefined) return;
    await this.#putChanges(state, { whole: state.wholeSave, save, patch: "null" });
  }

  /** Keeps what a closing window left; false when it is not wanted any more. */
  leave({ save, text }: LeftWords): Promise<boolean> {
    return this.#inOrder(async (state) => {
      if (this.#isDeleted) return false;
      await makeFolder(this.#folder);
      await this.#keepNames(state);
      const name = `left-${Date.now()}-${save}.json`;
      await writeWhole(join(this.#folder, name), text);
      this.#left = [...this.#left, { name, save, text }];
      return true;
    });
  }

  /** For words that are part of what is stored now. */
  async #forgetLeft(trail: readonly string[] = []): Promise<void> {
    const isPart = ({ save }: LeftWords) => trail.includes(save);
    await Promise.all(
      this.#left.filter(isPart).map(({ name }) => rm(join(this.#folder, name), { force: true })),
    );
    this.#left = this.#left.filter((left) => !isPart(left));
  }

  /** The last value of a closing window, whatever is stored; false when it is not wanted any more. */
  saveLast(value: string, trail: readonly string[] | null): Promise<boolean> {
    return this.#inOrder(async (state) => {
      if (this.#isDeleted) return false;
      await this.#writeWhole(state, Buffer.from(value), trail ?? undefined);
      return true;
    });
  }

  async #writeWhole(state: State, value: Uint8Array, trail: readonly string[] = []): Promise<void> {
    await makeFolder(this.#folder);
    await this.#keepCopy(state);
    await this.#putWhole(value, trail, trail[0]);
    this.#isDeleted = false;
  }

  /** What lay beside the former whole counts no more from the moment in which this one is there. */
  async #putWhole(value: Uint8Array, trail: readonly string[], wholeSave: string | undefined): Promise<void> {
    await writeWhole(this.path, value);
    this.#mark = await markOf(this.path);
    this.#wholeHash = null;
    this.#wholePictures = null;
    this.#state = { isThere: true, trail, wholeSave, changes: undefined };
    await rm(this.#changesPath, { force: true });
  }

  async #keepCopy(state: State): Promise<void> {
    const today = dayOf(new Date());
    if (!this.#hasCopies || !state.isThere || this.#copiedOn === today) return;
    try {
      if (!(await hasDailyCopy(this.#folder, today))) {
        await this.#join(state);
        await keepDailyCopy(this.#folder, wholeName, today);
      }
      this.#copiedOn = today;
    } catch (error) {
      // Where a disk has no room for a copy, there may still be some for what was just written.
      if ((error as NodeJS.ErrnoException).code !== "ENOSPC") throw error;
    }
  }

  /** Lets the whole take up what changed. */
  joinChanges(): Promise<void> {
    return this.#inOrder((state) => this.#join(state));
  }

  async #join(state: State): Promise<void> {
    const { changes, trail } = state;
    if (!changes) return;
    const whole: unknown = JSON.parse(await readFile(this.path, "utf8"));
    const value = Buffer.from(JSON.stringify(withChanges(whole, changes.save, changes)));
    await this.#putWhole(value, trail, changes.save);
    if (this.#left.length > 0 && this.#state) await this.#keepNames(this.#state);
  }
}
