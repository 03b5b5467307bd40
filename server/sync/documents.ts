import type { Database } from "better-sqlite3";
import type { ChangeResult, Doc, Id, PushOrigin } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Fullness } from "../frame/diskSpace.ts";
import { type CheckedChange, checkChange, isChange } from "./documentShapes.ts";
import { type NotedPatch, PatchLog } from "./pagePatches.ts";

/** A document as it is kept; `data` is its JSON text, which travels as it stands and is never decoded. */
export interface DocumentRow {
  kind: Doc["kind"];
  doc_id: Id;
  version: number;
  seq: number;
  deleted: 0 | 1;
  data: Buffer | null;
  /** The JSON text of `Doc.pushes`. */
  pushes: string | null;
  /** What changed since a version that the device knows, in place of the data. */
  patches?: NotedPatch[] | null;
}

type PushResult = Exclude<ChangeResult, Doc> | { status: "conflict"; document: DocumentRow };

export interface Push {
  restored: string | null;
  results: PushResult[];
  previousSeq: number;
  seq: number;
  /** Bytes that the documents take more than before. */
  growth: number;
}

export interface Pull {
  restored: string | null;
  cursor: number;
  more: boolean;
  documents: DocumentRow[];
}

/** A push, its list and each change are read; the documents in them stay text. */
export const changeLevels = 3;
/** One answer ends at the first of these. */
const longestPull = { documents: 200, length: 2 * 1024 * 1024 };
const longestLargePull = { documents: 2000, length: 8 * 1024 * 1024 };
/** Conflicts bring whole documents back; no honest push comes near this many bytes of them. */
const longestPushAnswer = 64 * 1024 * 1024;
/** Of how many senders a document notes the latest push. */
const notedSenders = 100;
/** More than a page says of how it was thrown away. */
const longestFarewell = 1000;
const columns = "kind, doc_id, version, seq, deleted, NULL AS data, pushes";

export interface PullOptions {
  /** Of large pages the device can have what changed since then. */
  takesPatches?: boolean;
  /** The device fetches everything, and has few answers to wait for when they are large. */
  isLarge?: boolean;
  /** Told of the bytes that are read. It can throw. */
  hold?(bytes: number): void;
}

/**
 * The documents that changed after `since`, each once, in the order of their latest changes. What changes while they
 * are read comes again behind the others.
 */
export function* pullDocuments(
  db: Database,
  teamId: Id,
  since: number,
  { takesPatches = false, isLarge = false, hold }: PullOptions = {},
): Generator<undefined, Pull> {
  const { restored } = teamState(db, teamId);
  const most = isLarge ? longestLargePull : longestPull;
  const documents = new Map<string, DocumentRow>();
  const log = new PatchLog(db, teamId);
  const read = readData(db, teamId);
  const findNext = db.prepare<[Id, number], DocumentRow>(
    `SELECT ${columns} FROM docs WHERE team = ? AND seq > ? ORDER BY seq LIMIT 1`,
  );
  let cursor = since;
  for (let length = 0; ; ) {
    const document = findNext.get(teamId, cursor);
    if (!document) break;
    const { kind, doc_id: id, seq } = document;
    if (takesPatches && kind === "page") document.patches = log.since(id, { seq: since }, seq);
    if (!document.patches) document.data = read(document);
    length += document.data?.length ?? 0;
    hold?.(document.data?.length ?? 0);
    if (documents.size > 0 && (documents.size >= most.documents || length > most.length)) {
      return { cursor, restored, more: true, documents: [...documents.values()] };
    }
    documents.delete(`${kind}/${id}`);
    documents.set(`${kind}/${id}`, document);
    cursor = seq;
    yield;
  }
  return { cursor: teamState(db, teamId).counter, restored, more: false, documents: [...documents.values()] };
}

/** Reads the text of a document, which can be megabytes: only where it is needed. */
function readData(db: Database, teamId: Id): (document: DocumentRow) => Buffer | null {
  const data = db
    .prepare<[Id, string, Id], Buffer | null>(
      "SELECT CAST(data AS BLOB) FROM docs WHERE team = ? AND kind = ? AND doc_id = ?",
    )
    .pluck();
  return ({ kind, doc_id: id }) => data.get(teamId, kind, id) ?? null;
}

export interface PushOptions {
  origin?: PushOrigin;
  /** Why there is no room: only what frees as much as it takes is accepted then, such as pages that go into the trash. */
  fullness?: Fullness | null;
  /** Changes that belong together: when one cannot be taken, none is, and the request fails. */
  isAllOrNothing?: boolean;
  /** Told of each page just before its new state is written, in the same transaction. */
  beforeChange?: ((pageId: Id) => void) | null;
}

/**
 * Takes changes of documents, whose pages and meta documents were left as text, and whose patches were joined
 * with their pages: each is compared with the version it was based on, written and counted in one transaction,
 * so that of two writes on one base the second always gets the conflict.
 */
export function pushDocuments(
  db: Database,
  teamId: Id,
  changes: unknown[],
  { origin, fullness = null, isAllOrNothing = false, beforeChange }: PushOptions = {},
): Push {
  // Read here and not with the person's rights: the workspace may have been encrypted since.
  const { counter: previousSeq, encrypted, restored } = teamState(db, teamId);
  const checked = changes.map((change) => {
    if (!isChange(change)) throw new ApiError("bad_request");
    return checkChange(change, encrypted === 1);
  });
  const place = "FROM docs WHERE team = ? AND kind = ? AND doc_id = ?";
  const find = db.prepare<[Id, string, Id], DocumentRow & { size: number | null }>(
    `SELECT ${columns}, octet_length(data) AS size ${place}`,
  );
  const read = readData(db, teamId);
  const log = new PatchLog(db, teamId);
  const write = db.prepare(
    `INSERT INTO docs (team, kind, doc_id, version, seq, deleted, data, pushes) VALUES (?, ?, ?, ?, ?, ?, CAST(? AS TEXT), ?)
     ON CONFLICT DO UPDATE SET version = excluded.version, seq = excluded.seq, deleted = excluded.deleted,
       data = excluded.data, pushes = excluded.pushes`,
  );
  let seq = previousSeq;
  let answerLength = 0;
  let growth = 0;
  let farewells = 0;

  function take(change: CheckedChange): PushResult {
    if (change.wish === "refuse") return { status: "refused", reason: change.reason };
    const { kind, id, baseVersion, wish } = change;
    const stored = find.get(teamId, kind, id);
    const storedVersion = stored?.version ?? 0;
    // One in the trash still has its text.
    if (wish === "delete" && !stored?.size) return { status: "ok", version: storedVersion };
    if (stored && baseVersion < storedVersion) {
      const takesPatches = wish === "patch" || (wish === "store" && change.patch !== undefined);
      const patches = takesPatches ? log.since(id, { version: baseVersion }, stored.seq) : null;
      const data = patches ? null : read(stored);
      answerLength += data?.length ?? 0;
      if (answerLength > longestPushAnswer) throw new ApiError("too_large");
      return { status: "conflict", document: { ...stored, data, patches } };
    }
    if (wish === "patch") return { status: "refused", reason: "patch" };
    const version = Math.max(storedVersion, baseVersion) + 1;
    const text = wish === "store" ? change.text : null;
    const isDeleted = wish === "delete" || change.isDeleted;
    seq++;
    if (kind === "page") beforeChange?.(id);
    write.run(
      teamId,
      kind,
      id,
      version,
      seq,
      isDeleted ? 1 : 0,
      text,
      notePush(stored?.pushes ?? null, version, origin),
    );
    if (wish === "store" && change.patch !== undefined && stored) {
      log.add(id, stored, { version, seq, patch: change.patch }, change.text.length);
    } else if (kind === "page") {
      log.forget(id);
    }
    growth += (text?.length ?? 0) - (stored?.size ?? 0);
    // New ones could come in the trash without end.
    if (isDeleted && stored?.deleted === 0) farewells += longestFarewell;
    return { status: "ok", version };
  }

  const results = db.transaction(() => {
    const taken = checked.map(take);
    const fault = isAllOrNothing && taken.find(({ status }) => status !== "ok");
    if (fault)
      throw new ApiError("reason" in fault && fault.reason === "too_large" ? "too_large" : "bad_request");
    if (fullness && growth > Math.min(farewells, fullness.trashRoom)) throw new ApiError(fullness.reason);
    if (seq > previousSeq)
      db.prepare("UPDATE teams SET counter = ?, texts_used = texts_used + ? WHERE id = ?").run(
        seq,
        growth,
        teamId,
      );
    return taken;
  })();
  return { results, previousSeq, seq, restored, growth };
}

function notePush(noted: string | null, version: number, origin?: PushOrigin): string | null {
  if (!origin) return noted;
  const pushes = JSON.parse(noted ?? "[]") as NonNullable<Doc["pushes"]>;
  const others = pushes.filter(([sender]) => sender !== origin[0]).slice(1 - notedSenders);
  return JSON.stringify([...others, [...origin, version]]);
}

interface TeamState {
  counter: number;
  encrypted: 0 | 1;
  /** Names the latest restore of a backup. */
  restored: string | null;
}

function teamState(db: Database, teamId: Id): TeamState {
  const state = db
    .prepare<[Id], TeamState>(
      "SELECT counter, encrypted, restored FROM teams WHERE id = ? AND deleted_at IS NULL",
    )
    .get(teamId);
  if (!state) throw new ApiError("no_team");
  return state;
}

/*
 * Documents are put into answers as the bytes they are kept as: taking apart and writing again what can be
 * megabytes would cost more than everything else together.
 */

/** Writes JSON text in pieces: texts that follow each other are one, and documents stand by themselves. */
class AnswerText {
  readonly #pieces: Buffer[] = [];
  #text = "";

  add(text: string): void {
    this.#text += text;
  }

  addDocument(
    { kind, doc_id, version, seq, deleted, data, pushes, patches }: DocumentRow,
    status = "",
  ): void {
    const head = JSON.stringify({ kind, id: doc_id, version, seq, deleted: deleted === 1 });
    this.add(`{${status}${head.slice(1, -1)},"data":`);
    if (data) this.#pieces.push(Buffer.from(this.#text), data);
    this.#text = data ? "" : `${this.#text}null`;
    if (patches) this.add(`,"patches":[${patches.map((one) => `[${one.version},${one.patch}]`).join()}]`);
    this.add(pushes ? `,"pushes":${pushes}}` : "}");
  }

  end(text: string): Buffer[] {
    return [...this.#pieces, Buffer.from(this.#text + text)];
  }
}

const restoreName = (restored: string | null) => (restored ? `"restored":"${restored}",` : "");

/** The JSON text of a `PullAnswer`. */
export function pullAnswer({ cursor, more, documents, restored }: Pull): Buffer[] {
  const answer = new AnswerText();
  answer.add(`{"cursor":${cursor},"more":${more},"patches":true,${restoreName(restored)}"docs":[`);
  for (const [index, document] of documents.entries()) {
    if (index > 0) answer.add(",");
    answer.addDocument(document);
  }
  return answer.end("]}");
}

/** The JSON text of a `PushAnswer`. */
export function pushAnswer({ results, previousSeq, seq, restored }: Push): Buffer[] {
  const answer = new AnswerText();
  answer.add(`{${restoreName(restored)}"results":[`);
  for (const [index, result] of results.entries()) {
    if (index > 0) answer.add(",");
    if (result.status === "conflict") answer.addDocument(result.document, '"status":"conflict",');
    else answer.add(JSON.stringify(result));
  }
  return answer.end(`],"previousSeq":${previousSeq},"seq":${seq}}`);
}
