import { z } from "zod";
import { bodyLimits, maxPushChanges, nextPlaceHeader } from "../../src/api/contract/limits.ts";
import type { Cursor } from "../../src/api/contract/records.ts";
import { spokenForm } from "../../src/api/contract/spokenForm.ts";
import { fullnessForNotes } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, Room, ServerContext } from "../frame/context.ts";
import { answerText, checkAgain, holdMemory, holdValues, readJson } from "../frame/requests.ts";
import type { StreamConnection } from "../frame/streams.ts";
import { inTurns } from "../frame/turns.ts";
import { noteChangedPages } from "../integrations/changedPages.ts";
import { type Membership, requireMember } from "../teams/rights.ts";
import { CursorRelay } from "./cursorRelay.ts";
import { changeLevels, pullAnswer, pullDocuments, pushAnswer, pushDocuments } from "./documents.ts";
import { openEventStream } from "./eventStream.ts";
import { joinPatches } from "./pagePatches.ts";
import { PresenceBoard } from "./presence.ts";

export const pushOrigin = z.tuple([z.string().regex(/^\w{1,40}$/), z.int().nonnegative()]);
const pushBody = z.object({
  connectionId: z.string().nullish(),
  changes: z.array(z.unknown()),
  /** Devices with older code leave it out. */
  origin: pushOrigin.optional(),
});

/** Whatever a device says about a place is relayed, but never at length. */
const place = z
  .string()
  .nullish()
  .transform((text) => text?.slice(0, 200) ?? null);
const presenceBody = z.object({ connectionId: z.string().nullish(), pageId: place });
const cursorBody = z.object({
  connectionId: z.string().nullish(),
  pageId: place,
  blockId: place,
  offset: z.number().nullish(),
  rowId: place,
  colId: place,
  viewId: place,
  part: place,
});

/** Documents of workspaces, and the streams that tell devices when to fetch them. */
export const syncRoom: Room = {
  addRoutes(app, server) {
    const presence = new PresenceBoard(server);
    const cursors = new CursorRelay(server.streams);

    app.get("/api/teams/:teamId/sync", async (request) => {
      const { team } = requireMember(server, request, "read");
      refuseOlderForm(request);
      const since = request.req.query("since") ?? "0";
      if (!/^\d{1,15}$/.test(since)) throw new ApiError("bad_request");
      const isOn = (option: string) => request.req.query(option) === "on";
      const hold = (bytes: number) => holdMemory(request, bytes);
      const options = { takesPatches: isOn("patches"), isLarge: isOn("large"), hold };
      const pull = await inTurns(pullDocuments(server.db, team.id, Number(since), options));
      checkAgain(request);
      const answer = answerText(request, pullAnswer(pull), {
        isSealed: team.encrypted === 1,
        isHeld: true,
      });
      if (pull.more) answer.headers.set(nextPlaceHeader, String(pull.cursor));
      return answer;
    });

    app.post("/api/teams/:teamId/sync", async (request) => {
      const { team, user } = requireMember(server, request, "write");
      refuseOlderForm(request);
      const { connectionId, changes, origin } = await readJson(
        request,
        pushBody,
        bodyLimits.sync,
        changeLevels,
      );
      if (changes.length > maxPushChanges) throw new ApiError("too_large");
      const joined = await inTurns(joinPatches(server.db, team.id, changes, holdValues(request)));
      checkAgain(request);
      const push = pushDocuments(server.db, team.id, joined, {
        origin,
        fullness: fullnessForNotes(server, team.id, user.id),
        beforeChange: noteChangedPages(server, team.id),
      });
      server.disk.countNotes(user.id, push.growth);
      if (push.seq > push.previousSeq) server.changes.tell(team.id, push.seq, connectionId);
      return answerText(request, pushAnswer(push));
    });

    app.get("/api/teams/:teamId/stream", (request) =>
      openEventStream(server, presence, request, requireMember(server, request, "read")),
    );

    app.post("/api/teams/:teamId/presence", async (request) => {
      const member = requireMember(server, request, "read");
      const { connectionId, pageId } = await readJson(request, presenceBody);
      const connection = ownConnection(server, member, connectionId);
      if (connection) presence.setPage(connection, pageId);
      return request.json({});
    });

    app.post("/api/teams/:teamId/cursor", async (request) => {
      const member = requireMember(server, request, "read");
      const { connectionId, pageId, offset, ...places } = await readJson(request, cursorBody);
      const connection = ownConnection(server, member, connectionId);
      if (connection && pageId !== null) {
        const cursor: Cursor = { userId: member.user.id, pageId, offset: offset ?? 0, ...places };
        cursors.move(connection, cursor);
      }
      return request.json({});
    });
  },
};

/** An interface of before would misread or spoil what newer ones send. Requests did not name their form at first. */
function refuseOlderForm(request: Request): void {
  if (!(Number(request.req.query("form") ?? 1) >= spokenForm)) throw new ApiError("outdated");
}

/** The stream that a device says is its own; null when it is not, or broke off meanwhile. */
function ownConnection(
  server: ServerContext,
  { team, sessionId }: Membership,
  connectionId: string | null | undefined,
): StreamConnection | null {
  const connection = connectionId ? server.streams.find(connectionId) : undefined;
  const isOwn = connection?.teamId === team.id && connection.sessionId === sessionId;
  return isOwn ? connection : null;
}
