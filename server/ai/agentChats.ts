/*
 * Keeps each person's agent chats per workspace so that their devices can share them. A write
 * counts only if it is newer than what is stored, and a deletion stays behind as a row without
 * data, so that an older copy cannot revive the chat. The bytes of the texts are stored with each
 * row and tallied per person in `copies`; whatever adds, replaces or removes a text has to keep
 * that tally in step. Lists are put together from the stored JSON text without parsing it.
 */
import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { JsonText } from "../frame/json/outerJson.ts";
import { answerText, holdMemory, pathPart, readJson } from "../frame/requests.ts";
import { inTurns } from "../frame/turns.ts";
import { requireMember } from "../teams/rights.ts";

const chatBody = z.object({ updated: z.number().int().nonnegative(), data: z.instanceof(JsonText) });
const chatIdPattern = /^[\w-]{1,100}$/;
/** More than a device keeps of all workspaces together. The list comes whole each time, so older ones go. */
const mostChats = 100;

/** Bytes of one list; older chats are left out then. */
const longestList = 64 * 1024 * 1024;

/** Chats have room of their own, also for somebody whose templates and links take all of theirs. */
const chatsOf = (userId: Id) => `chats ${userId}`;

/** Forgets the conversations of a workspace that the server may read no longer. */
export function dropAgentChats({ db, copies }: ServerContext, teamId: Id): void {
  // The sizes come back from the deletion itself, as they are needed for the tally and gone
  // afterwards.
  const dropped = db
    .prepare<[Id], { user: Id; size: number }>("DELETE FROM agent_chats WHERE team = ? RETURNING user, size")
    .all(teamId);
  for (const { user, size } of dropped) copies.count(chatsOf(user), -size);
}

/** The JSON text of a person's chats, the newest first. Deleted ones are named so that no device brings them back. */
function* listChats(
  { db }: ServerContext,
  userId: Id,
  teamId: Id,
  hold: (bytes: number) => void,
): Generator<undefined, Buffer[]> {
  // Leaves the texts out, so that only those that fit into the list are loaded, one at a time.
  const chats = db
    .prepare<[Id, Id], { id: Id; updated: Ms; deleted: 0 | 1 }>(
      `SELECT chat AS id, updated, data IS NULL AS deleted FROM agent_chats
       WHERE user = ? AND team = ? ORDER BY updated DESC`,
    )
    .all(userId, teamId);
  const read = db
    .prepare<[Id, Id, Id], Buffer | null>(
      "SELECT CAST(data AS BLOB) FROM agent_chats WHERE user = ? AND team = ? AND chat = ?",
    )
    .pluck();
  const pieces: Buffer[] = [];
  let length = 0;
  for (const { id, updated, deleted } of chats) {
    // The length is looked at before a chat is added, so the list can pass the limit by one chat.
    // Deleted ones are still named after that.
    const data = deleted || length > longestList ? null : read.get(userId, teamId, id);
    // Also skips a chat whose text went away since the query above, as other requests may run
    // between two steps.
    if (!deleted && !data) continue;
    length += data?.length ?? 0;
    hold(data?.length ?? 0);
    // Cuts off the closing brace so that the stored text can follow unparsed:
    // `{"id":"a","updated":20,"deleted":false`, then `,"data":`, the text and `}`.
    const head = JSON.stringify({ id, updated, deleted: deleted === 1 }).slice(0, -1);
    pieces.push(Buffer.from(`${pieces.length > 0 ? "," : '{"chats":['}${head}${data ? ',"data":' : ""}`));
    if (data) pieces.push(data);
    pieces.push(Buffer.from("}"));
    yield;
  }
  return pieces.length > 0 ? [...pieces, Buffer.from("]}")] : [Buffer.from('{"chats":[]}')];
}

/** A person's conversations with the agent. Their other devices read them, nobody else does. */
export function addAgentChatRoutes(app: App, server: ServerContext): void {
  const { db, clock, copies, disk } = server;
  const kept = db.prepare<[], { user: Id; size: number }>(
    "SELECT user, sum(size) AS size FROM agent_chats GROUP BY user",
  );
  // Brings the tally up to what the table holds before any route changes it.
  for (const { user, size } of kept.all()) copies.count(chatsOf(user), size);

  const find = db.prepare<[Id, Id, Id], { updated: Ms; size: number }>(
    "SELECT updated, size FROM agent_chats WHERE user = ? AND team = ? AND chat = ?",
  );
  const store = db.prepare(
    `INSERT INTO agent_chats (user, team, chat, updated, data, size) VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET updated = excluded.updated, data = excluded.data, size = excluded.size`,
  );
  // Counts per person and workspace. Deleted chats neither use up places nor go, and the sizes
  // returned are taken off the tally.
  const dropOldest = db
    .prepare<object, number>(
      `DELETE FROM agent_chats WHERE user = @user AND team = @team AND data IS NOT NULL AND chat NOT IN
         (SELECT chat FROM agent_chats WHERE user = @user AND team = @team AND data IS NOT NULL
          ORDER BY updated DESC LIMIT ${mostChats})
       RETURNING size`,
    )
    .pluck();

  app.get("/api/teams/:teamId/agent/chats", async (request) => {
    const { user, team } = requireMember(server, request, "read");
    if (team.encrypted) return request.json({ chats: [] });
    const pieces = await inTurns(listChats(server, user.id, team.id, (bytes) => holdMemory(request, bytes)));
    return answerText(request, pieces, { isHeld: true });
  });

  app.put("/api/teams/:teamId/agent/chats/:chatId", async (request) => {
    // Turns away whoever has no right here before their body is read. The rights are asked for
    // again below, since they may change during that wait.
    requireMember(server, request, "read");
    const id = pathPart(request, "chatId");
    if (!chatIdPattern.test(id)) throw new ApiError("bad_request");
    const { updated, data } = await readJson(request, chatBody, bodyLimits.agentChat, 1);
    // Somebody may just have encrypted the workspace.
    const { user, team } = requireMember(server, request, "read");
    if (team.encrypted) throw new ApiError("encrypted_chats");
    const present = find.get(user.id, team.id, id);
    // An equal time counts as old too, so sending the same state twice writes once. Nothing is
    // awaited from the lookup to the store, so no other request gets in between.
    if (present && present.updated >= updated) return request.json({});
    disk.requireRoom();
    const share = copies.open(() => chatsOf(user.id));
    // Takes the whole new size before anything is written; what is replaced or dropped is given
    // back afterwards.
    share.take(data.text.length);
    try {
      // Storing and dropping succeed or fail together.
      const dropped = db.transaction(() => {
        store.run(user.id, team.id, id, updated, data.text.toString("utf8"), data.text.length);
        return dropOldest.all({ user: user.id, team: team.id });
      })();
      // The sum starts with the size of the replaced text. If 500 bytes replace 300 and a chat of
      // 200 is dropped, 500 were taken and 500 go back. It also holds when the new chat is itself
      // the oldest and goes at once.
      copies.count(chatsOf(user.id), -dropped.reduce((sum, size) => sum + size, present?.size ?? 0));
    } catch (error) {
      // The transaction has undone its writes, so the bytes taken for them must not go on
      // counting.
      share.end();
      throw error;
    }
    return request.json({});
  });

  app.delete("/api/teams/:teamId/agent/chats/:chatId", (request) => {
    const { user, team } = requireMember(server, request, "read");
    const id = pathPart(request, "chatId");
    if (!chatIdPattern.test(id)) throw new ApiError("bad_request");
    const present = find.get(user.id, team.id, id);
    // A device whose clock runs ahead may have stored a later time than the server's; the deletion
    // must not be older than that. A chat the server has not seen gets a row as well, so a device
    // that sends it later with an older time is ignored.
    store.run(user.id, team.id, id, Math.max(clock.now(), present?.updated ?? 0), null, 0);
    copies.count(chatsOf(user.id), -(present?.size ?? 0));
    return request.json({});
  });
}
