import { titleText } from "./databaseIndex.ts";
import { areSameAsText, type FoundRow, findChangedRow, withoutLinks } from "./lockedText.ts";
import { deepEqual } from "./merge/deepEqual.ts";
import { findInTrash } from "./operations/trash.ts";
import { changedPages, pageIn } from "./pageMap.ts";
import { isPasswordLocked, linkedPageIds, rowPageId } from "./pageRules.ts";
import type { Page, Row, Workspace } from "./records.ts";

/** Who changes the notes: locks and the notes password bind some more than others. */
export type Author =
  /** Whoever sits in front of the screen. */
  | "person"
  /** The same person with what they began earlier: an upload or a draft that ends on a page locked meanwhile. */
  | "earlier"
  | "undo"
  /** What comes as it is, from a backup or out of the cloud copy; locked pages take it, too. */
  | "import"
  | "addon"
  | "agent"
  /** A program outside, with the rights that the person gave it. */
  | "app";

const sentences = {
  closed: () => "No workspace is open",
  viewer: () => "This workspace is read-only right now",
  locked: (title: string) => `“${title}” is locked. Unlock it first.`,
  password: (title: string) => `“${title}” is locked with your notes password.`,
};

/** Why a change of the notes was not made; nothing of it was. */
export class Refusal {
  /**
   * "closed": no workspace is open yet. "viewer": the person may only look. "locked": a page or row is locked
   * against edits. "password": it needs the notes password.
   */
  readonly reason: keyof typeof sentences;
  /** The page that keeps its content. That of a row has the id under which the row opens as a page. */
  readonly page: { id: string; title: string } | undefined;

  constructor(reason: Refusal["reason"], page?: Refusal["page"]) {
    this.reason = reason;
    this.page = page && { id: page.id, title: page.title };
  }

  /** The reason as a sentence for people. */
  get message(): string {
    return sentences[this.reason](this.page?.title || "Untitled");
  }
}

export interface ChangeOrigin {
  by: Author;
  /** The notes password was given: add-ons may then change what is behind it, the agent and apps never. */
  notesUnlocked?: boolean;
}

type RefusedPage = NonNullable<Refusal["page"]>;

const rowAsRefused = ({ database, row }: FoundRow): RefusedPage => ({
  id: rowPageId(database.id, row.id),
  title: titleText(database, row),
});

/** A change on its way through the gate. */
interface ChangeAtGate {
  before: Workspace;
  after: Workspace;
  by: Author;
  /** The pages that differ. */
  ids: readonly string[];
}

/** A changed page, or the page of a changed row, that needs the notes password. The values of a row do not. */
function findHiddenPage({ before, after, ids }: ChangeAtGate): RefusedPage | undefined {
  const isTouched = (row: Row, next: Row | undefined) =>
    row.passwordLocked === true && !(next?.passwordLocked && deepEqual(row.blocks, next.blocks));
  for (const id of ids) {
    const [was, now] = [before.pages[id], after.pages[id]];
    if (was && isPasswordLocked(before.pages, was)) return was;
    if (now && isPasswordLocked(after.pages, now)) return now;
    const row = was && now && findChangedRow(was.blocks, now.blocks, isTouched);
    if (row) return rowAsRefused(row);
  }
  return undefined;
}

/** Whether the blocks of a page say something else. Links follow the sub-pages that move. */
function isTextChanged({ before, after }: ChangeAtGate, was: Page, now: Page): boolean {
  if (areSameAsText(was.blocks, now.blocks)) return false;
  const hasMoved = (id: string) =>
    before.pages[id]?.parentId !== after.pages[id]?.parentId && !findInTrash(after, id);
  const links = [...linkedPageIds(was.blocks), ...linkedPageIds(now.blocks)];
  if (!links.some(hasMoved)) return true;
  return !areSameAsText(withoutLinks(was.blocks, hasMoved), withoutLinks(now.blocks, hasMoved));
}

/**
 * A locked page or row that would not keep its text. The person alone unlocks, gives a locked page another name in
 * the tree, and deletes a locked row.
 */
function findLockedPage(change: ChangeAtGate): RefusedPage | undefined {
  const { before, after, by, ids } = change;
  const isPerson = by === "person";
  // Undo leaves locks as they are.
  const isUnlocked = (next: Page | Row) => !isPerson && by !== "undo" && !next.locked;
  const isRowHeld = (row: Row, next: Row | undefined) =>
    row.locked === true && (next ? isUnlocked(next) || !areSameAsText(row.blocks, next.blocks) : !isPerson);
  const isPageHeld = (page: Page, next: Page | undefined) => {
    if (!page.locked) return false;
    if (!next) return !findInTrash(after, page.id);
    const isRenamed = !isPerson && next.title !== page.title;
    return isUnlocked(next) || isRenamed || isTextChanged(change, page, next);
  };
  for (const id of ids) {
    const [was, now] = [pageIn(before, id), pageIn(after, id)];
    if (was && isPageHeld(was, now)) return was;
    const row = was && now && findChangedRow(was.blocks, now.blocks, isRowHeld);
    if (row) return rowAsRefused(row);
  }
  return undefined;
}

/**
 * What locks have against a change; null when it may be made. Never to be asked about what other devices send:
 * refusing that would part them for good.
 */
export function findRefusal(
  before: Workspace,
  after: Workspace,
  { by, notesUnlocked }: ChangeOrigin,
): Refusal | null {
  if (by === "earlier" || by === "import") return null;
  const change = { before, after, by, ids: changedPages(before, after) };
  const mayEnter = by === "person" || by === "undo" || (by === "addon" && notesUnlocked);
  const hidden = mayEnter ? undefined : findHiddenPage(change);
  if (hidden) return new Refusal("password", hidden);
  const locked = findLockedPage(change);
  return locked ? new Refusal("locked", locked) : null;
}
