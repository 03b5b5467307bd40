import { promisify } from "node:util";
import { gunzip, type ZlibOptions } from "node:zlib";
import { documentSealLabel, maxDocumentLength } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { openSealedDocument } from "../../src/api/sealedDocuments.ts";
import { type decryptJson, encryptJson, gzipMark, importNotesKey, openBytes } from "../../src/api/sealing.ts";
import { base64ToBytes } from "../../src/model/bytes.ts";
import { isPlainObject } from "../../src/model/merge/deepEqual.ts";
import type { GonePage } from "../../src/model/merge/trashedPages.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import type { ChangedDocument } from "./changeDocuments.ts";
import type { NotesSource } from "./changeWorkspace.ts";
import {
  largeReadings,
  mostWeight,
  noDocuments,
  type OpenDocuments,
  readOn,
  type StoredDocument,
  weightOf,
} from "./readWorkspace.ts";

/** The notes key that came along opens nothing here: there is another one by now. */
export class WrongNotesKey extends Error {}

const unpack = promisify<Buffer, ZlibOptions, Buffer>(gunzip);
/** No letter of a text takes more bytes. */
const longestText = 3 * maxDocumentLength;
/** Few, as each can take much room once it is unpacked. */
const openedAtOnce = 8;

/**
 * Opens texts as `decryptJson` does. Packed ones can be a thousand times as long as what was sent, so that all of them
 * together are bounded.
 */
function boundedOpening(): typeof decryptJson {
  let weight = 0;
  return async (key, sealed, label) => {
    const bytes = Buffer.from(await openBytes(key, base64ToBytes(sealed), label));
    const text = bytes[0] === gzipMark ? await unpack(bytes, { maxOutputLength: longestText }) : bytes;
    weight += weightOf(text);
    if (weight > mostWeight) throw new ApiError("too_large");
    return JSON.parse(text.toString());
  };
}

/**
 * The encrypted notes of a person whose app brought the notes key along. They are open in memory while the request
 * lasts, and nothing of them is kept.
 */
export async function sealedSource(
  { db }: ServerContext,
  team: NotesSource["team"],
  notesKey: string,
  /** Whether nobody waits for them any more. */
  isGone?: () => boolean,
): Promise<NotesSource> {
  const key = await importNotesKey(Buffer.from(notesKey, "base64"));
  /** Which seal each document has, by its label: devices refuse one that does not count the last. */
  const counts = new Map<string, number>();
  const read = async () => {
    const openText = boundedOpening();
    let [sealed, opened] = [0, 0];
    const openOne = async ({ text, ...document }: StoredDocument): Promise<unknown> => {
      const content: unknown = text && JSON.parse(text.toString());
      // What is readable here was put there by somebody without the key.
      if (!isPlainObject(content) || typeof content.enc !== "string") return undefined;
      sealed++;
      try {
        const { data, sealCount } = await openSealedDocument(key, team.id, document, content.enc, openText);
        opened++;
        counts.set(documentSealLabel(team.id, document.kind, document.id), sealCount);
        return data;
      } catch (error) {
        if (error instanceof ApiError) throw error;
        return undefined;
      }
    };
    const open: OpenDocuments = async (documents) => {
      const contents: unknown[] = [];
      for (let at = 0; at < documents.length; at += openedAtOnce)
        contents.push(...(await Promise.all(documents.slice(at, at + openedAtOnce).map(openOne))));
      return contents;
    };
    const documents = await readOn(db, team.id, noDocuments, open);
    if (sealed > 0 && opened === 0) throw new WrongNotesKey();
    return documents;
  };
  const encrypt = (content: object, label: string) =>
    encryptJson(key, { ...content, sealCount: (counts.get(label) ?? 0) + 1 }, label);
  return {
    team,
    // How much they unpack to shows only once they are open.
    read: () => largeReadings.run({ groups: [team.id], isGone }, read),
    seal: (document) => seal(encrypt, team.id, document),
  };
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
