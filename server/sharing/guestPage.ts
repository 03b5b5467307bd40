import type { Id, Ms } from "../../src/api/contract/records.ts";
import type { ShareRole } from "../../src/api/contract/sharing.ts";
import { deepEqual } from "../../src/model/merge/deepEqual.ts";
import type { Page, PageComment, Row } from "../../src/model/records.ts";

/*
 * What guests see of a page, and what of their edits becomes part of it. Pages come from devices with any
 * version of the code: only the fields that matter here are looked at, and all others stay as they came.
 */

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** Changes every row of every database in a value; what holds none stays the same object. */
function mapRows(value: unknown, change: (row: Fields) => Fields): unknown {
  if (Array.isArray(value)) {
    const items = value.map((item) => mapRows(item, change));
    return items.some((item, index) => item !== value[index]) ? items : value;
  }
  if (!isFields(value)) return value;
  const isDatabase = value.type === "database";
  let changed: Fields | undefined;
  for (const [name, inner] of Object.entries(value)) {
    if (typeof inner !== "object" || inner === null) continue;
    const isRows = isDatabase && (name === "rows" || name === "templates") && Array.isArray(inner);
    const own = isRows ? changeItems(inner, (row) => (isFields(row) ? change(row) : row)) : inner;
    const next = mapRows(own, change);
    if (next === inner) continue;
    changed ??= { ...value };
    changed[name] = next;
  }
  return changed ?? value;
}

function changeItems(items: unknown[], change: (item: unknown) => unknown): unknown[] {
  const changed = items.map(change);
  return changed.some((item, index) => item !== items[index]) ? changed : items;
}

function without(fields: Fields, ...names: string[]): Fields {
  if (!names.some((name) => Object.hasOwn(fields, name))) return fields;
  const rest = { ...fields };
  for (const name of names) delete rest[name];
  return rest;
}

/** Rows with the notes password keep their cells and lose what is written in them. */
const hideRow = (row: Fields) => (row.passwordLocked ? without(row, "blocks", "comments") : row);

/** The page as guests read it. */
export function pageForGuests(page: Page): Page {
  return mapRows(page, hideRow) as Page;
}

const comments = (value: unknown): PageComment[] =>
  (Array.isArray(value) ? value.filter(isFields) : []) as never;

export interface CommentingGuest {
  id: Id;
  name: string;
}

/** New comments are the guest's own, and those of others only change in whether they are resolved. */
function joinComments(stored: unknown, sent: unknown, guest: CommentingGuest): PageComment[] | undefined {
  const before = comments(stored);
  const after = new Map(comments(sent).map((comment) => [comment.id, comment]));
  const kept = before.flatMap((comment): PageComment[] => {
    const next = after.get(comment.id);
    after.delete(comment.id);
    if (comment.authorId === guest.id)
      return next ? [{ ...next, authorId: guest.id, authorName: comment.authorName }] : [];
    if (!next || next.resolved === comment.resolved) return [comment];
    const { resolved: _, ...rest } = comment;
    return [next.resolved ? { ...rest, resolved: true } : rest];
  });
  const added = [...after.values()].map((comment) => ({
    ...comment,
    authorId: guest.id,
    authorName: guest.name,
  }));
  const all = [...kept, ...added];
  return all.length > 0 || Array.isArray(stored) || Array.isArray(sent) ? all : undefined;
}

/** What places a page in its workspace, and who may read it, is not for guests. */
const ownFields = [
  "id",
  "parentId",
  "template",
  "dailyDate",
  "passwordLocked",
  "createdAt",
  "sortOrder",
] as const;

function withComments<Owner extends object>(owner: Owner, joined: PageComment[] | undefined): Owner {
  return joined ? { ...owner, comments: joined } : (without(owner as Fields, "comments") as Owner);
}

function rowsOf(page: Page): Map<unknown, Row> {
  const rows = new Map<unknown, Row>();
  mapRows(page, (row) => {
    rows.set(row.id, row as unknown as Row);
    return row;
  });
  return rows;
}

/** The stored page with what a guest may have changed in it. */
export function joinGuestPage(
  stored: Page,
  sent: Page,
  guest: CommentingGuest,
  role: ShareRole,
  now: Ms,
): Page {
  const joined = joinComments(stored.comments, sent.comments, guest);
  if (role !== "edit") {
    const sentRows = rowsOf(sent);
    const commented = mapRows(stored, (row) => {
      const after = sentRows.get(row.id);
      if (!after || row.passwordLocked) return row;
      return withComments(row, joinComments(row.comments, after.comments, guest));
    }) as Page;
    return withComments({ ...commented, updatedAt: now }, joined);
  }

  const storedRows = rowsOf(stored);
  const joinRow = (row: Fields): Fields => {
    const before = storedRows.get(row.id);
    const own = without(row, "passwordLocked");
    if (!before?.passwordLocked)
      return withComments(own, joinComments(before?.comments, row.comments, guest));
    const { blocks, comments: hidden } = before;
    return {
      ...without(own, "blocks", "comments"),
      passwordLocked: true,
      ...(blocks && { blocks }),
      ...(hidden && { comments: hidden }),
    };
  };
  const page: Fields = { ...(mapRows(sent, joinRow) as Page), updatedAt: now };
  for (const name of ownFields) {
    if (Object.hasOwn(stored, name)) page[name] = stored[name as keyof Page];
    else delete page[name];
  }
  return withComments(page as unknown as Page, joined);
}

/** Whether two states of a page say the same, whenever they were written. */
export function saysTheSame(one: Page, other: Page): boolean {
  return deepEqual({ ...one, updatedAt: 0 }, { ...other, updatedAt: 0 });
}
