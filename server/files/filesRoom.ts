import { rm } from "node:fs/promises";
import { z } from "zod";
import { bodyLimits, hashPattern } from "../../src/api/contract/limits.ts";
import type { Hash, Id } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { Request, Room, ServerContext } from "../frame/context.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { requireMember } from "../teams/rights.ts";
import type { TeamRow } from "../teams/teamRecords.ts";
import { deleteStrayFiles, keepFile, receiveFile, storageUse, storedFilePath } from "./fileStore.ts";
import { pictureType } from "./pictureTypes.ts";
import { cleanUpFiles, type FileUse, namedFiles, settleUnusedFiles } from "./unusedFiles.ts";

/** The shortest sealed content: an IV, one byte and the tag. */
const shortestSeal = 29;

const lostBody = z.object({ hashes: z.array(z.string()) });
const cleanUpBody = z.object({ inUse: z.array(z.string()).optional() });

/** Pictures and attachments of workspaces. */
export const filesRoom: Room = {
  addRoutes(app, server) {
    server.jobs.addCleanUp("stray files", day, () => deleteStrayFiles(server));
    server.jobs.addCleanUp("unused files", day, () => settleUnusedFiles(server));

    app.put("/api/teams/:teamId/files", async (request) => {
      const { team, user } = requireMember(server, request, "write");
      server.throttles.take("uploadsByPerson", user.id);
      const file = await receiveFile(server, request, user.id, bodyLimits.picture);
      const type = team.encrypted ? null : pictureType(request.req.header("content-type"), file.head);
      if (team.encrypted ? file.size < shortestSeal : type === null || file.size === 0) {
        await rm(file.path, { force: true });
        throw new ApiError("not_a_picture");
      }
      await keepFile(server, team.id, file, type);
      return request.json({ file: { hash: file.hash } });
    });

    app.put("/api/teams/:teamId/attachments", async (request) => {
      const { team, user } = requireMember(server, request, "write");
      server.throttles.take("uploadsByPerson", user.id);
      const file = await receiveFile(server, request, user.id, bodyLimits.attachment);
      await keepFile(server, team.id, file, null);
      return request.json({ file: { hash: file.hash } });
    });

    app.get("/api/teams/:teamId/files/:hash", async (request) => {
      const { team } = requireMember(server, request, "read");
      return answerFile(server, request, team.id, pathPart(request, "hash"));
    });

    /** Of the files that a device names, those that are not here: a restored backup lacks the newest. */
    app.post("/api/teams/:teamId/files/lost", async (request) => {
      const { team } = requireMember(server, request, "write");
      const { hashes } = await readJson(request, lostBody, bodyLimits.cleanup);
      const lost = server.db
        .prepare<[string, Id], Hash>(
          "SELECT value FROM json_each(?) WHERE value NOT IN (SELECT hash FROM files WHERE team = ?)",
        )
        .pluck()
        .all(JSON.stringify(hashes), team.id);
      return request.json({ lost });
    });

    app.get("/api/teams/:teamId/storage", (request) => {
      const { team } = requireMember(server, request, "read");
      return request.json(storageUse(server, team.id));
    });

    app.post("/api/teams/:teamId/storage/cleanup", async (request) => {
      const { team } = requireMember(server, request, "manage");
      const { inUse } = await readJson(request, cleanUpBody, bodyLimits.cleanup);
      const marked = await cleanUpFiles(server, team.id, await fileUse(server, team, inUse), {
        marksMore: true,
      });
      return request.json({ ...storageUse(server, team.id), marked });
    });
  },
};

/** What a workspace uses: the server looks itself where it can read, else a device says so. */
async function fileUse(server: ServerContext, { id, encrypted }: TeamRow, inUse?: Hash[]): Promise<FileUse> {
  if (!encrypted) return namedFiles(server, id);
  if (!inUse) throw new ApiError("bad_request");
  const named = new Set(inUse);
  return { isEncrypted: true, has: (hash) => named.has(hash) };
}

/**
 * Answers a stored file. People choose what they upload, and it comes from the interface's own address:
 * the headers keep a browser from ever running it there.
 */
export async function answerFile(
  server: ServerContext,
  request: Request,
  teamId: Id,
  hash: Hash,
): Promise<Response> {
  const kept =
    hashPattern.test(hash) &&
    server.db
      .prepare<[Id, Hash], { type: string | null }>("SELECT type FROM files WHERE team = ? AND hash = ?")
      .get(teamId, hash);
  const answer =
    kept &&
    (await fileAnswer(request, storedFilePath(server, teamId, hash), {
      "Content-Type": kept.type ?? "application/octet-stream",
      "Content-Disposition": "attachment",
      "Content-Security-Policy": "sandbox; default-src 'none'",
      "Cache-Control": "private, max-age=31536000, immutable",
    }));
  if (!answer) throw new ApiError("no_file");
  return answer;
}
