import type { Database } from "better-sqlite3";
import type { Id, Ms, NotificationRequest, ServerNotification } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import type { UserRow } from "../accounts/users.ts";
import { day, minute } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { parametersOf, rightsOfPerson } from "../sharing/guests.ts";

/** Devices may post one cause twice; after this time it is a new event, such as assigning someone again. */
const repeatTime = 10 * minute;
const keptAfterReading = 90 * day;
const longestList = 200;
/** What a person keeps: more than the list shows, since they may leave a workspace that fills it. */
const mostKept = 1000;

export interface Delivered {
  id: Id;
  userId: Id;
}

/**
 * Stores a notification for every named person but the sender, and answers those it is new for. `guests` may open the
 * page without being in the workspace.
 */
export function notifyReaders(
  db: Database,
  now: Ms,
  teamId: Id,
  actorId: Id,
  { kind, userIds, pageId, blockId, rowId, key }: NotificationRequest,
  guests: readonly Id[],
): Delivered[] {
  const isMember = db.prepare<[Id, Id]>("SELECT 1 FROM members WHERE team = ? AND user = ?");
  const isRepeat = db.prepare<[Id, Id, string, Ms]>(
    "SELECT 1 FROM notifications WHERE user = ? AND team = ? AND key = ? AND (read_at IS NULL OR created_at > ?)",
  );
  const insert = db.prepare(
    `INSERT INTO notifications (id, user, team, actor, kind, page, block, row, key, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  const dropOldest = db.prepare<[Id, number]>(
    `DELETE FROM notifications WHERE rowid IN
       (SELECT rowid FROM notifications WHERE user = ? ORDER BY created_at DESC LIMIT 100 OFFSET ?)`,
  );
  return db.transaction(() => {
    const receivers = [...new Set(userIds)].filter(
      (userId) =>
        userId !== actorId &&
        (guests.includes(userId) || isMember.get(teamId, userId)) &&
        !isRepeat.get(userId, teamId, key, now - repeatTime),
    );
    return receivers.map((userId) => {
      const id = `ntf_${randomTail(20)}`;
      insert.run(id, userId, teamId, actorId, kind, pageId, blockId ?? null, rowId ?? null, key, now);
      dropOldest.run(userId, mostKept);
      return { id, userId };
    });
  })();
}

/** A person's latest notifications, newest first: of all workspaces they are still in, and of pages shared with them. */
export function notificationsOf(db: Database, user: UserRow): ServerNotification[] {
  return db
    .prepare<object, ServerNotification>(
      `SELECT notifications.id, notifications.kind, team AS teamId, teams.name AS teamName,
              actor AS actorId, coalesce(users.name, '') AS actorName,
              page AS pageId, block AS blockId, row AS rowId,
              notifications.created_at AS createdAt, read_at AS readAt
       FROM notifications
       JOIN teams ON teams.id = team AND teams.deleted_at IS NULL
       LEFT JOIN users ON users.id = actor
       WHERE notifications.user = @user AND (
         EXISTS (SELECT 1 FROM members WHERE members.team = notifications.team AND members.user = @user)
         OR (notifications.team, page) IN (SELECT team, page FROM (${rightsOfPerson})))
       ORDER BY notifications.created_at DESC, notifications.rowid DESC LIMIT ${longestList}`,
    )
    .all(parametersOf(user));
}

/** Marks notifications of a person as read at a time, or as unread with null. */
export function markNotifications(db: Database, userId: Id, ids: Id[] | "all", readAt: Ms | null): void {
  if (ids === "all") {
    const others = readAt === null ? "IS NOT NULL" : "IS NULL";
    db.prepare(`UPDATE notifications SET read_at = ? WHERE user = ? AND read_at ${others}`).run(
      readAt,
      userId,
    );
    return;
  }
  const mark = db.prepare("UPDATE notifications SET read_at = ? WHERE user = ? AND id = ?");
  db.transaction(() => {
    for (const id of ids) mark.run(readAt, userId, id);
  })();
}

export async function forgetOldNotifications(server: ServerContext): Promise<void> {
  await deleteInTurns(server, "notifications", "read_at < ?", server.clock.now() - keptAfterReading);
}
