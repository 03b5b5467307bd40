import type { Database } from "better-sqlite3";
import type { ChangeResult, Doc, Id, PushOrigin } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import { type CheckedChange, checkChange, isChange } from "./documentShapes.ts";

/** A document as it is kept; `data` is its JSON text, which travels as it stands. */
export interface DocumentRow {
  kind: Doc["kind"];
  doc_id: Id;
  version: number;
  seq: number;
  deleted: 0 | 1;
  data: string | null;
  /** The JSON text of `Doc.pushes`. */
  pushes: string | null;
}

type PushResult = Exclude<ChangeResult, Doc> | { status: "conflict"; document: DocumentRow };

export interface Push {
  results: PushResult[];
  previousSeq: number;
  seq: number;
}

export interface Pull {
  cursor: number;
  more: boolean;
  documents: DocumentRow[];
}

/** One answer ends at the first of these. */
const longestPull = { documents: 200, length: 2 * 1024 * 1024 };
/** Conflicts bring whole documents back; no honest push comes near this many characters of them. */
const longestPushAnswer = 200 * 1024 * 1024;
/** Of how many senders a document notes the latest push. */
const notedSenders = 100;
const columns = "kind, doc_id, version, seq, deleted, data, pushes";

/** The documents that changed after `since`, each once, in the order of their latest changes. */
export function pullDocuments(db: Database, teamId: Id, since: number): Pull {
  const documents: DocumentRow[] = [];
  let length = 0;
  const changed = db
    .prepare<[Id, number], DocumentRow>(
      `SELECT ${columns} FROM docs WHERE team = ? AND seq > ? ORDER BY seq LIMIT ${longestPull.documents + 1}`,
    )
    .iterate(teamId, since);
  for (const document of changed) {
    length += document.data?.length ?? 0;
    const last = documents.at(-1);
    if (last && (documents.length === longestPull.documents || length > longestPull.length)) {
      return { cursor: last.seq, more: true, documents };
    }
    documents.push(document);
  }
  return { cursor: teamState(db, teamId).counter, more: false, documents };
}

/**
 * Takes changes of documents: each is compared with the version it was based on, written and counted in
 * one transaction, so that of two writes on one base the second always gets the conflict.
 */
export function pushDocuments(db: Database, teamId: Id, changes: unknown[], origin?: PushOrigin): Push {
  // Read here and not with the person's rights: the workspace may have been encrypted since.
  const { counter: previousSeq, encrypted } = teamState(db, teamId);
  const checked = changes.map((change) => {
    if (!isChange(change)) throw new ApiError("bad_request");
    return checkChange(change, encrypted === 1);
  });
  const find = db.prepare<[Id, string, Id], DocumentRow>(
    `SELECT ${columns} FROM docs WHERE team = ? AND kind = ? AND doc_id = ?`,
  );
  const write = db.prepare(
    `INSERT INTO docs (team, kind, doc_id, version, seq, deleted, data, pushes) VALUES (?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET version = excluded.version, seq = excluded.seq, deleted = excluded.deleted,
       data = excluded.data, pushes = excluded.pushes`,
  );
  let seq = previousSeq;
  let answerLength = 0;

  function take(change: CheckedChange): PushResult {
    if (change.wish === "refuse") return { status: "refused", reason: change.reason };
    const { kind, id, baseVersion, wish } = change;
    const stored = find.get(teamId, kind, id);
    const storedVersion = stored?.version ?? 0;
    if (wish === "delete" && (!stored || stored.deleted)) return { status: "ok", version: storedVersion };
    if (stored && baseVersion < storedVersion) {
      answerLength += stored.data?.length ?? 0;
      if (answerLength > longestPushAnswer) throw new ApiError("too_large");
      return { status: "conflict", document: stored };
    }
    const version = Math.max(storedVersion, baseVersion) + 1;
    seq++;
    write.run(
      teamId,
      kind,
      id,
      version,
      seq,
      wish === "delete" ? 1 : 0,
      wish === "store" ? change.text : null,
      notePush(stored?.pushes ?? null, version, origin),
    );
    return { status: "ok", version };
  }

  const results = db.transaction(() => {
    const taken = checked.map(take);
    if (seq > previousSeq) db.prepare("UPDATE teams SET counter = ? WHERE id = ?").run(seq, teamId);
    return taken;
  })();
  return { results, previousSeq, seq };
}

function notePush(noted: string | null, version: number, origin?: PushOrigin): string | null {
  if (!origin) return noted;
  const pushes = JSON.parse(noted ?? "[]") as NonNullable<Doc["pushes"]>;
  const others = pushes.filter(([sender]) => sender !== origin[0]).slice(1 - notedSenders);
  return JSON.stringify([...others, [...origin, version]]);
}

function teamState(db: Database, teamId: Id): { counter: number; encrypted: 0 | 1 } {
  const state = db
    .prepare<[Id], { counter: number; encrypted: 0 | 1 }>(
      "SELECT counter, encrypted FROM teams WHERE id = ? AND deleted_at IS NULL",
    )
    .get(teamId);
  if (!state) throw new ApiError("no_team");
  return state;
}

/*
 * Documents are put into answers as the text they are kept as: taking apart and writing again what can be
 * megabytes would cost more than everything else together.
 */

function documentFields({ kind, doc_id, version, seq, deleted, data, pushes }: DocumentRow): string {
  const head = JSON.stringify({ kind, id: doc_id, version, seq, deleted: deleted === 1 });
  return `${head.slice(1, -1)},"data":${data ?? "null"}${pushes ? `,"pushes":${pushes}` : ""}`;
}

/** The JSON text of a `PullAnswer`. */
export function pullAnswerText({ cursor, more, documents }: Pull): string {
  const docs = documents.map((document) => `{${documentFields(document)}}`).join(",");
  return `{"cursor":${cursor},"more":${more},"docs":[${docs}]}`;
}

/** The JSON text of a `PushAnswer`. */
export function pushAnswerText({ results, previousSeq, seq }: Push): string {
  const texts = results.map((result) =>
    result.status === "conflict"
      ? `{"status":"conflict",${documentFields(result.document)}}`
      : JSON.stringify(result),
  );
  return `{"results":[${texts.join(",")}],"previousSeq":${previousSeq},"seq":${seq}}`;
}
