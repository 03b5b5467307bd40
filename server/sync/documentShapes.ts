import { maxDocumentLength, pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Change } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import { JsonText } from "../frame/json/outerJson.ts";

type Fields = Record<string, unknown>;

export function isFields(value: unknown): value is Fields {
  return typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof JsonText);
}

/** A page that was put together here; nothing that a device sends can pass for one. */
export class PatchedPage {
  constructor(
    readonly page: unknown,
    /** As it was sent; a sealed one is a string. */
    readonly patch: string | JsonText,
  ) {}

  get patchText(): string {
    return typeof this.patch === "string" ? JSON.stringify(this.patch) : this.patch.text.toString();
  }
}

/** What a change asks of one document, checked as far as the server must understand it. */
export type CheckedChange =
  | {
      kind: Change["kind"];
      id: string;
      baseVersion: number;
      wish: "store";
      text: Buffer;
      patch?: string;
      /** The page is in the trash, or its seal says that it is gone for good. */
      isDeleted: boolean;
    }
  | { kind: "page"; id: string; baseVersion: number; wish: "delete" }
  /** A patch that does not fit what was stored when it came. */
  | { kind: "page"; id: string; baseVersion: number; wish: "patch" }
  | { wish: "refuse"; reason: "too_large" | "invalid" };

const invalid = { wish: "refuse", reason: "invalid" } as const;
/** Everybody who reads a page calls functions for each level; no person nests nearly as deeply. */
export const deepestDocument = 1000;
/** Bytes for the order of the top-level pages: room for a hundred thousand of them. */
const longestOrder = 4 * 1024 * 1024;
/** Far above any real version and far below where numbers lose their last digit. */
const highestVersion = 2 ** 50;

/** Whether a value is a change at all; anything else makes the request unreadable. */
export function isChange(value: unknown): value is Fields & { kind: Change["kind"]; baseVersion: number } {
  if (!isFields(value)) return false;
  const { kind, baseVersion } = value;
  return (
    (kind === "page" || kind === "meta") &&
    Number.isSafeInteger(baseVersion) &&
    (baseVersion as number) >= 0 &&
    (baseVersion as number) < highestVersion
  );
}

/** Throws for readable notes of an encrypted workspace: nothing of a push that carries them counts. */
export function checkChange(
  change: Fields & { kind: Change["kind"]; baseVersion: number },
  encrypted: boolean,
): CheckedChange {
  const { kind, baseVersion } = change;
  const id = kind === "meta" ? "meta" : change.id;
  if (typeof id !== "string" || !pageIdPattern.test(id)) return invalid;
  const joined = change.page instanceof PatchedPage ? change.page : null;
  const patch = joined?.patch ?? change.patch;
  if (patch !== undefined) {
    const isSealedPatch = typeof patch === "string";
    if (encrypted && !isSealedPatch) throw new ApiError("encrypted");
    if (kind === "meta" || encrypted !== isSealedPatch) return invalid;
    if (!joined) return { kind, id, baseVersion, wish: "patch" };
  }
  const document = joined ? joined.page : kind === "meta" ? change.meta : change.page;
  if (kind === "page" && document === null) return { kind, id, baseVersion, wish: "delete" };
  if (!(document instanceof JsonText) || document.depth > deepestDocument) return invalid;
  const { members } = document;
  if (kind === "page" && readText(members.get("id")) !== id) return invalid;

  const enc = members.get("enc");
  const isSealed = isText(enc);
  if (encrypted && !isSealed) throw new ApiError("encrypted");
  if (!encrypted && (isSealed || !(kind === "page" ? isPage(members) : isMeta(members)))) return invalid;

  const text = isSealed ? sealedForm(kind, id, enc) : document.text;
  // No letter takes less than a byte.
  const isTooLarge = text.length > maxDocumentLength && lettersOf(text) > maxDocumentLength;
  if (isTooLarge) return { wish: "refuse", reason: "too_large" };
  const isDeleted = kind === "page" && change.deleted === true;
  return { kind, id, baseVersion, wish: "store", text, patch: joined?.patchText, isDeleted };
}

/** The length that the text has as a string, which would take megabytes to make. */
function lettersOf(text: Buffer): number {
  let letters = 0;
  for (let at = 0; at < text.length; at++) {
    const byte = text[at] as number;
    // Bytes that continue a letter do not count; the longest letters are two units of a string.
    if (byte < 0x80 || byte >= 0xc0) letters += byte >= 0xf0 ? 2 : 1;
  }
  return letters;
}

type Members = JsonText["members"];

const begins = (value: Buffer | undefined, sign: string): value is Buffer =>
  value?.[0] === sign.charCodeAt(0);
const isText = (value: Buffer | undefined) => begins(value, '"');

/** Reads a short text, such as an id; anything else is undefined. */
function readText(value: Buffer | undefined): string | undefined {
  return isText(value) && value.length < 1000 ? (JSON.parse(value.toString()) as string) : undefined;
}

/** Only what the server itself relies on: pages carry many more fields, also ones of later versions. */
function isPage(members: Members): boolean {
  const parentId = members.get("parentId");
  return (
    isText(members.get("title")) &&
    begins(members.get("blocks"), "[") &&
    (parentId === undefined || isText(parentId) || begins(parentId, "n"))
  );
}

function isMeta(members: Members): boolean {
  const [rootPageIds, trash] = [members.get("rootPageIds"), members.get("trash")];
  return (
    begins(rootPageIds, "[") &&
    rootPageIds.length <= longestOrder &&
    (JSON.parse(rootPageIds.toString()) as unknown[]).every((id) => typeof id === "string") &&
    (trash === undefined || begins(trash, "["))
  );
}

/** Nothing readable may slip in beside the seal. */
function sealedForm(kind: Change["kind"], id: string, enc: Buffer): Buffer {
  const readable =
    kind === "meta" ? { rootPageIds: [], trash: [] } : { id, parentId: null, title: "", blocks: [] };
  const start = JSON.stringify(readable).slice(0, -1);
  return Buffer.concat([Buffer.from(`${start},"enc":`), enc, Buffer.from("}")]);
}
