import { getHeapStatistics } from "node:v8";
import type { Database } from "better-sqlite3";
import type { Id } from "../../src/api/contract/records.ts";
import { soundPage } from "../../src/model/blocks/foreignBlocks.ts";
import { databasesIn } from "../../src/model/databaseIndex.ts";
import { isPlainObject } from "../../src/model/merge/deepEqual.ts";
import { copyPageMap, type PageMap } from "../../src/model/pageMap.ts";
import type { Workspace } from "../../src/model/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { FairLine } from "../frame/fairLine.ts";
import { inTurns, nextTurn } from "../frame/turns.ts";
import type { TeamRow } from "../teams/teamRecords.ts";
import { parsePage } from "./parsePage.ts";

/** A document as it lies in the database. */
export interface StoredDocument {
  kind: "page" | "meta";
  id: Id;
  version: number;
  /** Null for a page in the trash, or gone. */
  text: Buffer | null;
}

/** What documents say, in their order; undefined for one that cannot be read. */
export type OpenDocuments = (documents: readonly StoredDocument[]) => Promise<unknown[]>;

interface KnownDocument {
  version: number;
  /** What it takes of the memory; 0 when it is in the trash or gone. */
  weight: number;
}

/** The documents of a workspace at one moment. Records of pages that did not change stay the same objects. */
export interface ReadDocuments {
  pages: PageMap;
  /** The meta document, with fields of other versions. */
  meta: Readonly<Record<string, unknown>>;
  metaVersion: number;
  known: ReadonlyMap<Id, KnownDocument>;
  /** Up to which change it is read. */
  seq: number;
  weight: number;
}

/** Texts that are read at a time: a few milliseconds of work. */
const batch = { documents: 50, length: 256 * 1024 };
/** What one workspace may take of the memory, and all that are kept together; requests need some, too. */
export const mostWeight = getHeapStatistics().heap_size_limit / 4;
/** Larger workspaces are read one after the other: several at once would leave no memory for anything else. */
const largeWeight = mostWeight / 32;
export const largeReadings = new FairLine(1);

/** Bytes for each value in lists and objects beside its text: somebody may send pages that consist of nothing else. */
const valueWeight = 50;
const [comma, listStart, objectStart] = [0x2c, 0x5b, 0x7b];

/** What a page takes of the memory once it is read, and seldom less: letters can need two bytes. */
export function weightOf(text: Buffer): number {
  let values = 0;
  for (let at = 0; at < text.length; at++) {
    const byte = text[at];
    if (byte === comma || byte === listStart || byte === objectStart) values++;
  }
  return 2 * text.length + valueWeight * values;
}

export const noDocuments: ReadDocuments = {
  pages: {},
  meta: {},
  metaVersion: 0,
  known: new Map(),
  seq: 0,
  weight: 0,
};

/** The next documents after a place, without the texts of versions that are known. */
function* nextDocuments(
  db: Database,
  teamId: Id,
  seq: number,
  known: ReadDocuments["known"],
): Generator<undefined, { documents: StoredDocument[]; seq: number }> {
  const heads = db
    .prepare<[Id, number, number], Omit<StoredDocument, "text"> & { seq: number; deleted: 0 | 1 }>(
      `SELECT kind, doc_id AS id, version, seq, deleted FROM docs WHERE team = ? AND seq > ?
       ORDER BY seq LIMIT ?`,
    )
    .all(teamId, seq, batch.documents);
  const read = db
    .prepare<[Id, string, Id], Buffer | null>(
      "SELECT CAST(data AS BLOB) FROM docs WHERE team = ? AND kind = ? AND doc_id = ?",
    )
    .pluck();
  const documents: StoredDocument[] = [];
  let [last, length] = [seq, 0];
  for (const { deleted, seq: place, ...head } of heads) {
    if (length > batch.length) break;
    last = place;
    // A restored backup gives documents new places and says nothing new.
    if (head.kind === "page" && known.get(head.id)?.version === head.version) continue;
    const text = deleted ? null : (read.get(teamId, head.kind, head.id) ?? null);
    length += text?.length ?? 0;
    documents.push({ ...head, text });
    yield;
  }
  return { documents, seq: last };
}

/** Reads on from an earlier moment, until all is read or there is more than `enough`: only what changed is opened. */
export async function readOn(
  db: Database,
  teamId: Id,
  before: ReadDocuments,
  open: OpenDocuments,
  enough = Number.POSITIVE_INFINITY,
): Promise<ReadDocuments> {
  const known = new Map(before.known);
  let { pages, meta, metaVersion, seq, weight } = before;
  while (weight - before.weight <= enough) {
    const next = await inTurns(nextDocuments(db, teamId, seq, known));
    if (next.seq === seq) break;
    for (const { kind, id, version, text } of next.documents) {
      if (kind === "meta") continue;
      const own = text ? weightOf(text) : 0;
      weight += own - (known.get(id)?.weight ?? 0);
      known.set(id, { version, weight: own });
    }
    if (weight > mostWeight) throw new ApiError("too_large");
    const opened = await open(next.documents);
    for (const [index, { kind, id, version }] of next.documents.entries()) {
      const content = opened[index];
      if (kind === "meta") {
        metaVersion = version;
        meta = isPlainObject(content) ? content : {};
        continue;
      }
      if (pages === before.pages) pages = copyPageMap(pages);
      if (isPlainObject(content) && content.trashed === undefined) {
        const page = soundPage(id, content);
        pages[id] = page;
        // Every reader needs them, and asking about thousands of pages at once would hold others up.
        databasesIn(page.blocks);
      } else delete pages[id];
    }
    ({ seq } = next);
    await nextTurn();
  }
  return seq === before.seq ? before : { pages, meta, metaVersion, known, seq, weight };
}

const openReadable: OpenDocuments = (documents) =>
  inTurns(
    (function* () {
      const opened: unknown[] = [];
      for (const { text } of documents) {
        opened.push(text ? yield* parsePage(text) : undefined);
        yield;
      }
      return opened;
    })(),
  );

interface KnownWorkspace {
  documents: ReadDocuments;
  /** Ends with the latest reading that was begun. */
  reading: Promise<unknown>;
}

/** The readable workspaces that were asked for lately; the one asked for longest ago is forgotten first. */
class KnownWorkspaces {
  readonly #known = new Map<Id, KnownWorkspace>();

  async read(db: Database, teamId: Id): Promise<ReadDocuments> {
    const counter = db
      .prepare<[Id], number>("SELECT counter FROM teams WHERE id = ? AND deleted_at IS NULL")
      .pluck()
      .get(teamId);
    if (counter === undefined) throw new ApiError("no_team");
    const workspace = this.#known.get(teamId) ?? { documents: noDocuments, reading: Promise.resolve() };
    this.#known.delete(teamId);
    this.#known.set(teamId, workspace);
    // Tests empty the database and begin anew.
    if (counter < workspace.documents.seq) workspace.documents = noDocuments;
    // One after the other: whoever comes later reads only what is new since.
    const read = async () => {
      const { documents } = workspace;
      const first = await readOn(db, teamId, documents, openReadable, largeWeight);
      const readRest = () => readOn(db, teamId, first, openReadable);
      const isLarge = first.weight - documents.weight > largeWeight;
      workspace.documents = isLarge ? await largeReadings.run({ groups: [teamId] }, readRest) : first;
      return workspace.documents;
    };
    const reading = workspace.reading.then(read, read);
    workspace.reading = reading;
    const documents = await reading;
    this.#forgetOldest();
    // Many may have waited for this, and each of them computes with it next.
    await nextTurn();
    return documents;
  }

  forget(teamId: Id): void {
    this.#known.delete(teamId);
  }

  #forgetOldest(): void {
    let weight = 0;
    for (const { documents } of this.#known.values()) weight += documents.weight;
    for (const [teamId, { documents }] of this.#known) {
      if (weight <= mostWeight) return;
      this.#known.delete(teamId);
      weight -= documents.weight;
    }
  }
}

const knownByServer = new WeakMap<Database, KnownWorkspaces>();

function knownTo(db: Database): KnownWorkspaces {
  const known = knownByServer.get(db) ?? new KnownWorkspaces();
  knownByServer.set(db, known);
  return known;
}

/** The documents of a readable workspace as they are now. */
export const readDocuments = ({ db }: ServerContext, teamId: Id): Promise<ReadDocuments> =>
  knownTo(db).read(db, teamId);

/** For a workspace that is encrypted from now on. */
export const forgetDocuments = ({ db }: ServerContext, teamId: Id): void => knownTo(db).forget(teamId);

/** The workspace that documents make up. Its trash is left out: nobody who asks the server reads it. */
export function asWorkspace({ name }: Pick<TeamRow, "name">, { pages, meta }: ReadDocuments): Workspace {
  const order = Array.isArray(meta.rootPageIds) ? meta.rootPageIds : [];
  const rootPageIds = order.filter((id): id is string => typeof id === "string");
  return { name, pages, rootPageIds, trash: [], favorites: [], recents: [], settings: {} };
}
