import type { Database } from "better-sqlite3";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { JsonText, readOuterJson } from "../frame/json/outerJson.ts";
import { inTurns } from "../frame/turns.ts";

/** What can be told of a page without reading its blocks. */
export interface PageHead {
  id: Id;
  version: number;
  title: string;
  icon: string;
  parentId: Id | null;
  /** The page itself has the notes password; see `isBehindPassword` for those above it. */
  passwordLocked: boolean;
  /** The whole page as JSON text, and that of its own fields. */
  json: JsonText;
}

/** A page as it is now; null when it is gone, or sealed. */
export async function readPageHead(db: Database, teamId: Id, pageId: Id): Promise<PageHead | null> {
  const stored = db
    .prepare<[Id, Id], { version: number; data: Buffer }>(
      `SELECT version, CAST(data AS BLOB) AS data FROM docs
       WHERE team = ? AND kind = 'page' AND doc_id = ? AND deleted = 0`,
    )
    .get(teamId, pageId);
  const json = stored && (await inTurns(readOuterJson(stored.data, 0)));
  if (!(json instanceof JsonText) || json.members.has("enc")) return null;
  const read = (name: string): unknown => JSON.parse(json.members.get(name)?.toString() ?? "null");
  const text = (value: unknown) => (typeof value === "string" ? value : "");
  return {
    id: pageId,
    version: stored?.version ?? 0,
    title: text(read("title")),
    icon: text(read("icon")),
    parentId: text(read("parentId")) || null,
    passwordLocked: read("passwordLocked") === true,
    json,
  };
}

/** Whether a page, or one that it lies under, has the notes password: then nothing of it may leave the workspace. */
export async function isBehindPassword(db: Database, teamId: Id, page: PageHead): Promise<boolean> {
  const seen = new Set<Id>();
  for (let at: PageHead | null = page; at; ) {
    if (at.passwordLocked) return true;
    seen.add(at.id);
    const { parentId }: PageHead = at;
    if (!parentId || seen.has(parentId) || !pageIdPattern.test(parentId)) return false;
    at = await readPageHead(db, teamId, parentId);
  }
  return false;
}
