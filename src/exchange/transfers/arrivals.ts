import { base64ToBytes, bytesToBase64 } from "../../model/bytes.ts";
import { newId } from "../../model/ids.ts";
import type { MediaRef, Page, Time } from "../../model/records.ts";
import { readLocalJson } from "../../store/device/localEntries.ts";
import { readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";

/*
 * Pages on their way into another workspace wait on this device, with everything that belongs to them: the
 * workspace they go to may not open for days. Here stands how they are kept, and in which order they came.
 */

/** What the list says of pages on their way. Their content lies in values of its own. */
export interface Arrival {
  id: string;
  userId: string;
  /** The workspaces that they come from and go to. */
  from: string;
  to: string;
  /** A "return" only asks to take the page out of the trash of the workspace that it never left. */
  kind: "move" | "copy" | "return";
  pageId: string;
  title: string;
  startedAt: Time;
  /** How many values this device keeps for it. */
  values: number;
  /** Everything is on the device: until then nothing has happened to the page. */
  isReady: boolean;
  /** The id of the main page once it was added: it may not be saved yet. */
  addedAs?: string;
}

/** A picture or file as it is kept: in some of the values, one after the other. */
export interface PackedFile {
  ref: MediaRef;
  type: string;
  first: number;
  end: number;
}

export interface PackedPages {
  /** The main page first. */
  pages: readonly Page[];
  files: PackedFile[];
}

const listKey = "norvi-arrivals";
/** No text becomes longer than a phone can hold. */
const pieceLength = 3 * 1024 * 1024;
/** Whatever is still being packed after so long was given up when its window closed. */
const longestPacking = 24 * 60 * 60 * 1000;

export function listArrivals(): Arrival[] {
  const list = readLocalJson(listKey);
  return Array.isArray(list) ? list : [];
}

export const findArrival = (id: string) => listArrivals().find((arrival) => arrival.id === id);

/** Throws when the device keeps no entries: then nothing may depend on this one. */
function writeList(arrivals: readonly Arrival[]): void {
  if (arrivals.length > 0) localStorage.setItem(listKey, JSON.stringify(arrivals));
  else localStorage.removeItem(listKey);
}

/** Notes something new about pages on their way; those that are no longer listed stay away. */
export function noteArrival(id: string, change: Partial<Arrival>): void {
  writeList(listArrivals().map((arrival) => (arrival.id === id ? { ...arrival, ...change } : arrival)));
}

const valueKey = (id: string, number: number) => `${id}_${number}`;

/** Forgets pages on their way, and what was kept for them. */
export async function forgetArrival({ id, values }: Arrival): Promise<void> {
  // A window that closes on the way leaves nothing that somebody would take for whole.
  noteArrival(id, { isReady: false });
  await dropValues(id, values);
  writeList(listArrivals().filter((arrival) => arrival.id !== id));
}

async function dropValues(id: string, values: number): Promise<void> {
  for (let number = 0; number < values; number++) await writeStoredValue(valueKey(id, number), null);
}

/** Sends a page back that has not arrived: its workspace takes it out of the trash when it opens next. */
export async function turnBack({ id, from, values }: Arrival): Promise<void> {
  noteArrival(id, { kind: "return", to: from });
  await dropValues(id, values);
  noteArrival(id, { values: 0 });
}

/** Deletes what windows left that closed while they were packing. */
export async function dropAbandoned(): Promise<void> {
  for (const arrival of listArrivals())
    if (!arrival.isReady && arrival.startedAt < Date.now() - longestPacking) await forgetArrival(arrival);
}

/** Puts pages with their files on this device, piece by piece. */
export class ArrivalPacking {
  #arrival: Arrival;
  readonly #files: PackedFile[] = [];

  constructor(arrival: Omit<Arrival, "id" | "startedAt" | "values" | "isReady">) {
    this.#arrival = { ...arrival, id: newId("arrival"), startedAt: Date.now(), values: 0, isReady: false };
    writeList([...listArrivals(), this.#arrival]);
  }

  /** Noted before it is written, so that a window that closes leaves nothing that nobody knows of. */
  async #keep(value: unknown): Promise<void> {
    const { id, values } = this.#arrival;
    this.#arrival = { ...this.#arrival, values: values + 1 };
    noteArrival(id, { values: values + 1 });
    await writeStoredValue(valueKey(id, values), value);
  }

  async addFile(ref: MediaRef, blob: Blob): Promise<void> {
    const first = this.#arrival.values;
    for (let at = 0; at < blob.size; at += pieceLength) {
      const piece = await blob.slice(at, at + pieceLength).arrayBuffer();
      await this.#keep(bytesToBase64(new Uint8Array(piece)));
    }
    this.#files.push({ ref, type: blob.type, first, end: this.#arrival.values });
  }

  async addPages(pages: readonly Page[]): Promise<void> {
    await this.#keep({ pages, files: this.#files } satisfies PackedPages);
  }

  /** From now on the other workspace may take them. */
  send(): void {
    noteArrival(this.#arrival.id, { isReady: true });
  }

  giveUp(): Promise<void> {
    return forgetArrival(this.#arrival);
  }
}

export async function readPackedPages({ id, values }: Arrival): Promise<PackedPages> {
  const packed = (await readStoredValue(valueKey(id, values - 1))) as PackedPages | null;
  if (!packed) throw new Error("These pages are no longer on this device.");
  return packed;
}

export async function readPackedFile({ id }: Arrival, { type, first, end }: PackedFile): Promise<Blob> {
  const pieces: Blob[] = [];
  for (let number = first; number < end; number++) {
    const text = (await readStoredValue(valueKey(id, number))) as string;
    // As blobs, which a browser can move out of memory.
    pieces.push(new Blob([base64ToBytes(text)]));
  }
  return new Blob(pieces, { type });
}

let lastTurn: Promise<unknown> = Promise.resolve();

/** Runs work on the arrivals of a workspace that only one window may do at a time. */
export function inArrivalTurn<Result>(workspaceId: string, run: () => Promise<Result>): Promise<Result> {
  const name = `${listKey}:${workspaceId}`;
  // Where the browser has no locks, at least one window does it only once.
  const turn = lastTurn.then(() =>
    navigator.locks ? (navigator.locks.request(name, run) as Promise<Result>) : run(),
  );
  lastTurn = turn.catch(() => {});
  return turn;
}
