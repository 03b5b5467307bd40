import type { Database } from "better-sqlite3";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { JsonText, readOuterJson } from "../frame/json/outerJson.ts";
import { inTurns } from "../frame/turns.ts";

/** What other rooms need to know of a page without reading its blocks. */
export interface PageHead {
  id: Id;
  version: number;
  title: string;
  icon: string;
  parentId: Id | null;
  /** The page itself has the notes password; see `isBehindPassword` for those above it. */
  passwordLocked: boolean;
}

/** Guests ask for their pages every few seconds: heads are read once for each version. */
const mostKnown = 20_000;
/** Letters in all their titles and icons, which can be megabytes. */
const mostKnownLetters = 32 * 1024 * 1024;
interface KnownHeads {
  /** By workspace and page. Many ask at once for a page that just changed: it is read once for all of them. */
  heads: Map<string, { version: number; head: Promise<PageHead | null> }>;
  letters: number;
}
const knownHeads = new WeakMap<Database, KnownHeads>();
const [quote, yes] = ['"'.charCodeAt(0), Buffer.from("true")];
/** Nobody puts pages so deep into others; searching on and on would hold everybody up. */
const deepestPage = 1000;

interface PageText {
  version: number;
  text: Buffer;
  /** The JSON text of `Doc.pushes`. */
  pushes: string | null;
}

/** The text of a page as it is now; null when it is in the trash or gone. */
export const readPageText = (db: Database, teamId: Id, pageId: Id): PageText | null =>
  findText(db, teamId, pageId, "deleted = 0");

/** The same for whoever changes documents, which those in the trash are, too. */
export const readDocumentText = (db: Database, teamId: Id, pageId: Id): PageText | null =>
  findText(db, teamId, pageId, "data IS NOT NULL");

function findText(
  db: Database,
  teamId: Id,
  pageId: Id,
  condition: "deleted = 0" | "data IS NOT NULL",
): PageText | null {
  const stored = db
    .prepare<[Id, Id], PageText>(
      `SELECT version, CAST(data AS BLOB) AS text, pushes FROM docs
       WHERE team = ? AND kind = 'page' AND doc_id = ? AND ${condition}`,
    )
    .get(teamId, pageId);
  return stored ?? null;
}

/** The head of a page; null when it is gone, or sealed. */
export async function readPageHead(db: Database, teamId: Id, pageId: Id): Promise<PageHead | null> {
  const version = db
    .prepare<[Id, Id], number>(
      "SELECT version FROM docs WHERE team = ? AND kind = 'page' AND doc_id = ? AND deleted = 0",
    )
    .pluck()
    .get(teamId, pageId);
  if (version === undefined) return null;
  const all: KnownHeads = knownHeads.get(db) ?? { heads: new Map(), letters: 0 };
  knownHeads.set(db, all);
  const place = `${teamId}/${pageId}`;
  const known = all.heads.get(place);
  if (known?.version === version) return known.head;
  if (all.heads.size >= mostKnown || all.letters > mostKnownLetters) {
    all.heads.clear();
    all.letters = 0;
  }
  const reading = readHead(db, teamId, pageId);
  all.heads.set(place, { version, head: reading });
  try {
    const head = await reading;
    if (head) all.letters += head.title.length + head.icon.length;
    return head;
  } catch (error) {
    all.heads.delete(place);
    throw error;
  }
}

async function readHead(db: Database, teamId: Id, pageId: Id): Promise<PageHead | null> {
  const stored = readPageText(db, teamId, pageId);
  const json = stored && (await inTurns(readOuterJson(stored.text, 0)));
  if (!stored || !(json instanceof JsonText) || json.members.has("enc")) return null;
  /** A list in the place of a text could be megabytes of nothing. */
  const text = (name: string): string => {
    const value = json.members.get(name);
    return value?.[0] === quote ? JSON.parse(value.toString()) : "";
  };
  return {
    id: pageId,
    version: stored.version,
    title: text("title"),
    icon: text("icon"),
    parentId: text("parentId") || null,
    passwordLocked: json.members.get("passwordLocked")?.equals(yes) === true,
  };
}

/**
 * Whether a page, or one that it lies under, has the notes password: then nothing of it may leave the workspace.
 * Where it lies too deep to tell, it counts as one of these.
 */
export async function isBehindPassword(db: Database, teamId: Id, page: PageHead): Promise<boolean> {
  const seen = new Set<Id>();
  for (let at: PageHead | null = page; at; ) {
    if (at.passwordLocked) return true;
    if (seen.size >= deepestPage) return true;
    seen.add(at.id);
    const { parentId }: PageHead = at;
    if (!parentId || seen.has(parentId) || !pageIdPattern.test(parentId)) return false;
    at = await readPageHead(db, teamId, parentId);
  }
  return false;
}

/**
 * Whether nobody may read the published copy of a page now: it is in the trash, gone, or behind the notes password.
 * Of sealed pages devices tell the last (sharing/closedPages.ts). What was `sent` after one was gone is from a new page
 * with its id.
 */
export async function isCopyHidden(db: Database, teamId: Id, pageId: Id, sent: Ms = 0): Promise<boolean> {
  if (!pageIdPattern.test(pageId)) return false;
  const page = await readPageHead(db, teamId, pageId);
  if (page) return isBehindPassword(db, teamId, page);
  const isAway = db
    .prepare<object, number>(
      `SELECT EXISTS (SELECT 1 FROM docs WHERE team = @teamId AND kind = 'page' AND doc_id = @pageId AND deleted = 1)
         OR EXISTS (SELECT 1 FROM closed_pages WHERE place = @teamId AND page = @pageId AND (gone = 0 OR closed_at >= @sent))`,
    )
    .pluck();
  return isAway.get({ teamId, pageId, sent }) === 1;
}
