import { documentSealLabel } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { openSealedDocument } from "../../src/api/sealedDocuments.ts";
import { encryptJson, importNotesKey } from "../../src/api/sealing.ts";
import { isPlainObject } from "../../src/model/merge/deepEqual.ts";
import type { GonePage } from "../../src/model/merge/trashedPages.ts";
import type { ServerContext } from "../frame/context.ts";
import type { ChangedDocument } from "./changeDocuments.ts";
import type { NotesSource } from "./changeWorkspace.ts";
import { noDocuments, type OpenDocuments, readOn } from "./readWorkspace.ts";

/** The notes key that came along opens nothing here: there is another one by now. */
export class WrongNotesKey extends Error {}

/**
 * The encrypted notes of a person whose app brought the notes key along. They are open in memory while the request
 * lasts, and nothing of them is kept.
 */
export async function sealedSource(
  { db }: ServerContext,
  team: NotesSource["team"],
  notesKey: string,
): Promise<NotesSource> {
  const key = await importNotesKey(Buffer.from(notesKey, "base64"));
  /** Which seal each document has, by its label: devices refuse one that does not count the last. */
  const counts = new Map<string, number>();
  const read = async () => {
    let [sealed, opened] = [0, 0];
    const open: OpenDocuments = (documents) =>
      Promise.all(
        documents.map(async ({ text, ...document }) => {
          const content: unknown = text && JSON.parse(text.toString());
          // What is readable here was put there by somebody without the key.
          if (!isPlainObject(content) || typeof content.enc !== "string") return undefined;
          sealed++;
          const whole = await openSealedDocument(key, team.id, document, content.enc).catch(() => null);
          if (!whole) return undefined;
          opened++;
          counts.set(documentSealLabel(team.id, document.kind, document.id), whole.sealCount);
          return whole.data;
        }),
      );
    const documents = await readOn(db, team.id, noDocuments, open);
    if (sealed > 0 && opened === 0) throw new WrongNotesKey();
    return documents;
  };
  const encrypt = (content: object, label: string) =>
    encryptJson(key, { ...content, sealCount: (counts.get(label) ?? 0) + 1 }, label);
  return { team, read, seal: (document) => seal(encrypt, team.id, document) };
}

async function seal(
  encrypt: (content: object, label: string) => Promise<string>,
  teamId: Id,
  document: ChangedDocument,
): Promise<ChangedDocument> {
  const { kind, id, version } = document;
  const label = documentSealLabel(teamId, kind, id);
  if (document.kind === "meta") {
    const enc = await encrypt(document.meta, label);
    return { kind: "meta", id, version, meta: { rootPageIds: [], trash: [], enc } };
  }
  const { page } = document;
  const gone: GonePage = { id, trashed: { gone: true } };
  const enc = await encrypt(page ?? gone, label);
  const isTrashed = !page || "trashed" in page;
  return { kind: "page", id, version, page: { id, parentId: null, title: "", blocks: [], enc }, isTrashed };
}
