import { maxDocumentLength, pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Change } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";

type Fields = Record<string, unknown>;

export function isFields(value: unknown): value is Fields {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** What a change asks of one document, checked as far as the server must understand it. */
export type CheckedChange =
  | { kind: Change["kind"]; id: string; baseVersion: number; wish: "store"; text: string }
  | { kind: "page"; id: string; baseVersion: number; wish: "delete" }
  | { wish: "refuse"; reason: "too_large" | "invalid" };

const invalid = { wish: "refuse", reason: "invalid" } as const;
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
  const data = kind === "meta" ? change.meta : change.page;
  if (kind === "page" && data === null) return { kind, id, baseVersion, wish: "delete" };
  if (!isFields(data) || (kind === "page" && data.id !== id)) return invalid;

  const isSealed = typeof data.enc === "string";
  if (encrypted && !isSealed) throw new ApiError("encrypted");
  if (!encrypted && (isSealed || !(kind === "page" ? isPage(data) : isMeta(data)))) return invalid;

  const text = jsonText(isSealed ? sealedForm(kind, id, data.enc) : data);
  if (text === null) return invalid;
  if (text.length > maxDocumentLength) return { wish: "refuse", reason: "too_large" };
  return { kind, id, baseVersion, wish: "store", text };
}

/** Only what the server itself relies on: pages carry many more fields, also ones of later versions. */
function isPage(data: Fields): boolean {
  const { title, blocks, parentId } = data;
  return (
    typeof title === "string" && Array.isArray(blocks) && (parentId == null || typeof parentId === "string")
  );
}

function isMeta({ rootPageIds, trash }: Fields): boolean {
  return (
    Array.isArray(rootPageIds) &&
    rootPageIds.every((id) => typeof id === "string") &&
    (trash === undefined || Array.isArray(trash))
  );
}

/** Nothing readable may slip in beside the seal. */
function sealedForm(kind: Change["kind"], id: string, enc: unknown): Fields {
  return kind === "meta"
    ? { rootPageIds: [], trash: [], enc }
    : { id, parentId: null, title: "", blocks: [], enc };
}

/** The value as JSON text, or null when it is nested too deeply for that. */
function jsonText(value: Fields): string | null {
  try {
    return JSON.stringify(value);
  } catch {
    return null;
  }
}
