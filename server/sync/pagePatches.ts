import type { Database } from "better-sqlite3";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { type Patch, PatchMisfit } from "../../src/model/merge/patch.ts";
import { ApiError } from "../frame/apiError.ts";
import { JsonText, type OuterJsonOptions, readOuterJson } from "../frame/json/outerJson.ts";
import { patchJson } from "../frame/json/patchJson.ts";
import { deepestDocument, PatchedPage } from "./documentShapes.ts";
import { readDocumentText } from "./pageHeads.ts";

/*
 * Of large pages devices send only what changed. The page is stored whole all the same; the patches are kept
 * beside it for devices that know an earlier version.
 */

interface PatchChange {
  kind: "page";
  id: Id;
  baseVersion: number;
  patch: string | JsonText;
}

const isPatchChange = (change: unknown): change is PatchChange => {
  const { kind, id, patch } = (change ?? {}) as Partial<PatchChange>;
  return (
    kind === "page" && typeof id === "string" && (typeof patch === "string" || patch instanceof JsonText)
  );
};

/**
 * Puts whole pages in the place of patches that fit what is stored; others are left for `pushDocuments` to
 * refuse.
 */
export function* joinPatches(
  db: Database,
  teamId: Id,
  changes: unknown[],
  hold?: OuterJsonOptions["hold"],
): Generator<undefined, unknown[]> {
  const joined: unknown[] = [];
  // A patch is short, whatever it makes the server read.
  let left: number = bodyLimits.sync;
  for (const change of changes) {
    const stored = isPatchChange(change) ? readDocumentText(db, teamId, change.id) : null;
    const isInReach = stored !== null && stored.text.length <= left;
    const text = isInReach ? yield* patchText(stored, change as PatchChange, hold) : null;
    if (!text) {
      joined.push(change);
      continue;
    }
    left -= text.length;
    const { patch, ...rest } = change as PatchChange;
    joined.push({ ...rest, page: new PatchedPage(yield* readOuterJson(text, 0), patch) });
  }
  return joined;
}

function* patchText(
  stored: { version: number; text: Buffer },
  { baseVersion, patch }: PatchChange,
  hold?: OuterJsonOptions["hold"],
): Generator<undefined, Buffer | null> {
  // A patch nests deeper than what it changes, and is read by functions that call themselves.
  const isTooDeep = patch instanceof JsonText && patch.depth > deepestDocument;
  if (stored.version !== baseVersion || isTooDeep) return null;
  try {
    if (typeof patch === "string") return addSealedPatch(stored.text, patch);
    const read = yield* readOuterJson(patch.text, Number.POSITIVE_INFINITY, { hold });
    return patchJson(stored.text, read as Patch);
  } catch (error) {
    // One that consists of too many values holds everybody up: the page comes whole then, and is left as text.
    if (error instanceof PatchMisfit || (error instanceof ApiError && error.code !== "busy")) return null;
    throw error;
  }
}

/** Devices open one patch after the other: then a page is sealed anew as a whole. */
const mostSealedPatches = 200;

function addSealedPatch(text: Buffer, patch: string): Buffer {
  const end = '"}';
  const [whole, ...patches] = text.toString("latin1").slice(0, -end.length).split(".") as [
    string,
    ...string[],
  ];
  const length = patches.reduce((sum, { length }) => sum + length, patch.length);
  const isSound = text.includes('"enc":"') && /^[\w+/=]+$/.test(patch);
  if (!isSound || patches.length >= mostSealedPatches || length > whole.length / 2) throw new PatchMisfit();
  return Buffer.concat([text.subarray(0, -end.length), Buffer.from(`.${patch}${end}`)]);
}

export interface NotedPatch {
  version: number;
  seq: number;
  /** JSON text; null for a version that was stored whole. */
  patch: string | null;
}

/** What changed in the pages of one workspace, as far as it is still kept. */
export class PatchLog {
  readonly #teamId: Id;
  readonly #all;
  readonly #state;
  readonly #add;
  readonly #clear;

  constructor(db: Database, teamId: Id) {
    this.#teamId = teamId;
    const place = "FROM page_patches WHERE team = ? AND page = ?";
    this.#all = db.prepare<[Id, Id], NotedPatch>(`SELECT version, seq, patch ${place} ORDER BY version`);
    this.#state = db.prepare<[Id, Id], { seq: number | null; length: number }>(
      `SELECT max(seq) AS seq, total(length(patch)) AS length ${place}`,
    );
    this.#add = db.prepare(
      "INSERT INTO page_patches (team, page, version, seq, patch) VALUES (?, ?, ?, ?, ?)",
    );
    this.#clear = db.prepare(`DELETE ${place}`);
  }

  /** What came after a version, or after a place in the order of changes; null when that is not known. */
  since(page: Id, known: { version: number } | { seq: number }, latestSeq: number): NotedPatch[] | null {
    const noted = this.#all.all(this.#teamId, page);
    // A document that was given a new place since is one to be fetched whole.
    if (noted.at(-1)?.seq !== latestSeq) return null;
    const isKnown = (one: NotedPatch) =>
      "version" in known ? one.version <= known.version : one.seq <= known.seq;
    const latest = noted.findLastIndex(isKnown);
    return latest < 0 ? null : noted.slice(latest + 1);
  }

  /** Keeps what made a version out of the one before, while all of it is short beside the page itself. */
  add(page: Id, before: { version: number; seq: number }, next: NotedPatch, pageLength: number): void {
    const { seq, length } = this.#state.get(this.#teamId, page) as { seq: number | null; length: number };
    if (seq !== before.seq || length > pageLength / 2) {
      this.forget(page);
      this.#add.run(this.#teamId, page, before.version, before.seq, null);
    }
    this.#add.run(this.#teamId, page, next.version, next.seq, next.patch);
  }

  /** For pages that were stored whole, or are gone. */
  forget(page: Id): void {
    this.#clear.run(this.#teamId, page);
  }
}
