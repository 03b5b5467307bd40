import type { Id, Meta, PushOrigin, SealedMeta, SealedPage } from "../../src/api/contract/records.ts";
import { isLongerThan, makePatch } from "../../src/model/merge/patch.ts";
import type { DocumentPage } from "../../src/model/merge/trashedPages.ts";
import { fullnessForNotes } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { readOuterJson } from "../frame/json/outerJson.ts";
import { inTurns, nextTurn } from "../frame/turns.ts";
import { noteChangedPages } from "../integrations/changedPages.ts";
import { pushDocuments } from "../sync/documents.ts";
import { joinPatches } from "../sync/pagePatches.ts";

interface ChangedBase {
  id: Id;
  /** The version that it was made from; 0 for a document that was not there. */
  version: number;
  /** Versions that no device may take for the one it sent. */
  skippedVersions?: number;
}

/** A document as a change leaves it. */
export type ChangedDocument = ChangedBase &
  (
    | {
        kind: "page";
        /** Null when it is gone for good. One in the trash says so itself. */
        page: DocumentPage | SealedPage | null;
        /** As it was read: of a large page devices then fetch only what changed. */
        before?: DocumentPage;
        /** For sealed pages, which cannot say it. */
        isTrashed?: boolean;
      }
    | { kind: "meta"; meta: Meta | SealedMeta }
  );

export interface DocumentChange<Result> {
  documents: readonly ChangedDocument[];
  result: Result;
}

export interface ChangeOptions {
  /** Who asked for the change, maybe by a program. */
  userId: Id;
  /** Throws when whoever asked for the change has lost the right to it meanwhile. */
  checkAgain(): void;
  origin?: PushOrigin;
  /** The integration that makes the change, which is not told of it. */
  integrationId?: Id;
}

/** Somebody who writes without a pause must not keep the server at a change for ever. */
const mostTries = 100;
/** Pages with more letters travel as what changed in them. */
const longestWhole = 50_000;

/**
 * Changes documents of a workspace as the server: `change` reads what it needs and answers what becomes of it. All
 * of that is stored, or nothing; when somebody else changed one of these documents meanwhile, `change` is asked again
 * and reads the newest. The answer is the result of the one that was stored.
 */
export async function changeDocuments<Result>(
  server: ServerContext,
  teamId: Id,
  change: () => Promise<DocumentChange<Result>>,
  { userId, checkAgain, origin, integrationId }: ChangeOptions,
): Promise<Result> {
  const { changes, db, disk } = server;
  const findVersion = db
    .prepare<[Id, string, Id], number>("SELECT version FROM docs WHERE team = ? AND kind = ? AND doc_id = ?")
    .pluck();
  for (let tries = 0; tries < mostTries; tries++) {
    const { documents, result } = await change();
    if (documents.length === 0) return result;
    const pushed: unknown[] = [];
    for (const document of documents) {
      // Each of these steps takes its time with a long page.
      await nextTurn();
      pushed.push(await inTurns(asPushed(server, teamId, document)));
    }
    await nextTurn();
    checkAgain();
    const isNewest = documents.every(
      ({ kind, id, version }) => (findVersion.get(teamId, kind, id) ?? 0) === version,
    );
    if (!isNewest) continue;
    const push = pushDocuments(db, teamId, pushed, {
      origin,
      fullness: fullnessForNotes(server, teamId, userId),
      isAllOrNothing: true,
      beforeChange: noteChangedPages(server, teamId, integrationId),
    });
    disk.countNotes(userId, push.growth);
    changes.tell(teamId, push.seq);
    return result;
  }
  throw new ApiError("busy");
}

/** The change as devices would send it. */
function* asPushed(
  { db }: ServerContext,
  teamId: Id,
  document: ChangedDocument,
): Generator<undefined, unknown> {
  const { kind, id, version, skippedVersions = 0 } = document;
  const start = { kind, id, baseVersion: version + skippedVersions };
  const read = (content: object) =>
    readOuterJson(Buffer.from(JSON.stringify({ ...start, ...content })), 1) as Generator<undefined, object>;
  if (document.kind === "meta") return yield* read({ meta: document.meta });

  const { page, before, isTrashed = page !== null && "trashed" in page } = document;
  const end = isTrashed ? { deleted: true } : {};
  if (page && before && isLongerThan(page, longestWhole)) {
    const patch = makePatch(before, page);
    yield;
    const isWorthIt = patch && isLongerThan(page, 2 * JSON.stringify(patch).length);
    // A page that was mended when it was read can differ from its text: then it goes whole.
    const [joined] = isWorthIt ? yield* joinPatches(db, teamId, [yield* read({ patch, ...end })]) : [];
    if (joined && "page" in (joined as object)) return joined;
  }
  return yield* read({ page, ...end });
}
