import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { requireConfirmedAddress, requirePerson } from "../accounts/sessions.ts";
import { deleteStrays, writeWhole } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import { joinPieces } from "../frame/bodies.ts";
import type { Room, ServerContext } from "../frame/context.ts";
import { JsonText } from "../frame/json/outerJson.ts";
import { answerText, checkAgain, holdMemory, pathPart, readJson } from "../frame/requests.ts";
import { newToken } from "../frame/secrets.ts";
import { inTurns } from "../frame/turns.ts";
import { deepestDocument } from "../sync/documentShapes.ts";
import { piecesForStrangers } from "./withoutPrivateParts.ts";

/** The page stays text: with its pictures it can be tens of megabytes. */
const bodyLevels = 1;
const shareBody = z.object({ page: z.instanceof(JsonText).refine(isPage) });

function isPage({ members, depth }: JsonText): boolean {
  const begins = (name: string, sign: string) => members.get(name)?.[0] === sign.charCodeAt(0);
  return begins("title", '"') && begins("blocks", "[") && depth <= deepestDocument;
}

const folder = "templates";
const copyPath = ({ settings }: ServerContext, file: string) => join(settings.dataFolder, folder, file);

const hashedAtOnce = 1024 * 1024;

/** What a copy is called: the same for the same page of the same person. */
function* copyName(userId: Id, pieces: readonly Buffer[]): Generator<undefined, string> {
  const hash = createHash("sha256").update(userId);
  for (const piece of pieces) {
    for (let at = 0; at < piece.length; at += hashedAtOnce) {
      hash.update(piece.subarray(at, at + hashedAtOnce));
      yield;
    }
  }
  return hash.digest("hex");
}

/** Copies of pages that people hand to others as templates. */
export const templatesRoom: Room = {
  addRoutes(app, server) {
    const { db, clock, copies, disk, settings, throttles } = server;
    const kept = db.prepare<[], { user: Id; size: number }>(
      "SELECT user, sum(size) AS size FROM template_shares GROUP BY user",
    );
    for (const { user, size } of kept.all()) copies.count(user, size);
    const findSame = db
      .prepare<[Id, string], string>("SELECT token FROM template_shares WHERE user = ? AND file = ?")
      .pluck();
    const urlOf = (token: string) => `${settings.publicUrl}/?template=${token}`;

    app.post("/api/template-shares", async (request) => {
      const { user } = requirePerson(server, request);
      requireConfirmedAddress(user);
      throttles.take("uploadsByPerson", user.id);
      const { page } = await readJson(request, shareBody, bodyLimits.template, bodyLevels);
      const pieces = await inTurns(piecesForStrangers(page.text));
      const file = await inTurns(copyName(user.id, pieces));
      // People press "Copy link" again to have the link again.
      const known = findSame.get(user.id, file);
      if (known) return request.json({ url: urlOf(known) });
      const copy = await inTurns(joinPieces(pieces));
      disk.requireRoom();
      const share = copies.open(() => user.id);
      share.take(copy.length);
      const token = newToken();
      try {
        await writeWhole(server, copy, copyPath(server, file));
        checkAgain(request);
        db.prepare(
          "INSERT INTO template_shares (token, user, page, file, size, created_at) VALUES (?, ?, '', ?, ?, ?)",
        ).run(token, user.id, file, copy.length, clock.now());
      } catch (error) {
        // The file goes with the next clean-up, unless the same copy was shared meanwhile.
        share.end();
        throw error;
      }
      return request.json({ url: urlOf(token) });
    });

    app.get("/api/template-shares/:token", async (request) => {
      requirePerson(server, request);
      const share = db
        .prepare<[string], { page: Buffer; file: string | null; size: number; name: string }>(
          `SELECT CAST(page AS BLOB) AS page, file, size, name FROM template_shares JOIN users ON users.id = user
           WHERE token = ?`,
        )
        .get(pathPart(request, "token"));
      if (!share) throw new ApiError("template_gone");
      // Before it is read: many may ask for it at once.
      holdMemory(request, share.size);
      const page = share.file ? await readFile(copyPath(server, share.file)) : share.page;
      const end = `,"sharedBy":${JSON.stringify(share.name)}}`;
      return answerText(request, [Buffer.from('{"page":'), page, Buffer.from(end)], { isHeld: true });
    });
  },

  async cleanUp(server) {
    const named = server.db
      .prepare<[], string>("SELECT file FROM template_shares WHERE file IS NOT NULL")
      .pluck();
    await deleteStrays(server, folder, new Set(named.all()));
  },
};
