import { createHash } from "node:crypto";
import { statSync, unlinkSync } from "node:fs";
import { mkdir, open, readdir, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Hash, Id, StorageUse } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError, systemCodeOf } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import type { Fullness } from "../frame/diskSpace.ts";
import { checkAgain } from "../frame/requests.ts";

/** Bytes that arrived, safe on disk but not yet part of a workspace. */
export interface ReceivedFile {
  path: string;
  hash: Hash;
  size: number;
  /** The first bytes, which tell pictures from other files. */
  head: Buffer;
}

const headLength = 32;
/** A workspace may have so many bytes of notes, however few files the settings allow. */
const roomForNotes = 10 * 1024 ** 3;

/** The hash must have been checked against its pattern: it becomes part of a path. */
export function storedFilePath({ settings }: ServerContext, teamId: Id, hash: Hash): string {
  return join(settings.dataFolder, "files", teamId, hash.slice(0, 2), hash);
}

/** Streams a request's body to disk, whatever its content type. */
export async function receiveFile(
  { settings, uploads, disk }: ServerContext,
  request: Request,
  userId: Id,
  limit: number,
): Promise<ReceivedFile> {
  const { incoming, outgoing } = request.env;
  const share = uploads.open(() => userId);
  outgoing.once("close", () => share.end());
  if (Number(incoming.headers["content-length"] ?? 0) > limit) throw new ApiError("too_large");
  const folder = join(settings.dataFolder, "tmp");
  await mkdir(folder, { recursive: true });
  const path = join(folder, randomTail(20));
  const file = await open(path, "wx");
  const hash = createHash("sha256");
  let size = 0;
  let head = Buffer.alloc(0);
  try {
    // The connection must outlive a refusal, or nobody could read the answer.
    for await (const chunk of incoming.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size > limit) throw new ApiError("too_large");
      share.take(chunk.length);
      disk.requireRoom();
      if (head.length < headLength) head = Buffer.concat([head, chunk.subarray(0, headLength - head.length)]);
      hash.update(chunk);
      await file.writeFile(chunk);
    }
    checkAgain(request);
    await file.sync();
    await file.close();
  } catch (error) {
    await file.close();
    await rm(path, { force: true });
    // Someone who left in the middle of an upload is no fault of the server.
    throw incoming.aborted ? new ApiError("bad_request") : error;
  }
  return { path, hash: hash.digest("hex"), size, head };
}

/** What is being done now with the files of each workspace. */
const lastOf = new Map<Id, Promise<void>>();

/**
 * Work on the files of a workspace, one after the other: several uploads at once would each find room for
 * themselves alone, and none may come between the row of a deleted file and its bytes.
 */
export async function inFileTurn(teamId: Id, work: () => Promise<void>): Promise<void> {
  const before = lastOf.get(teamId) ?? Promise.resolve();
  const own = before.catch(() => {}).then(work);
  lastOf.set(teamId, own);
  try {
    await own;
  } finally {
    if (lastOf.get(teamId) === own) lastOf.delete(teamId);
  }
}

/**
 * Makes received bytes a file of a workspace; the same bytes are kept once. Without a type they are
 * plain bytes; a picture keeps its type even when the same bytes come again as an attachment.
 */
export async function keepFile(
  server: ServerContext,
  teamId: Id,
  file: ReceivedFile,
  type: string | null,
): Promise<void> {
  try {
    await inFileTurn(teamId, () => keepNext(server, teamId, file, type));
  } finally {
    await rm(file.path, { force: true });
  }
}

async function keepNext(
  server: ServerContext,
  teamId: Id,
  { path, hash, size }: ReceivedFile,
  type: string | null,
): Promise<void> {
  const { db, clock } = server;
  const isKept = db.prepare<[Id, Hash]>("SELECT 1 FROM files WHERE team = ? AND hash = ?").get(teamId, hash);
  const { used, quota } = storageUse(server, teamId);
  if (!isKept && used + size > quota) throw new ApiError("storage_full");
  await moveInto(path, storedFilePath(server, teamId, hash));
  db.prepare(
    `INSERT INTO files (team, hash, type, size, created_at) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET type = coalesce(excluded.type, type), created_at = excluded.created_at,
       unused_since = NULL`,
  ).run(teamId, hash, type, size, clock.now());
}

/** Writes a file that is there as a whole or not at all, also after a power cut. */
export async function writeWhole({ settings }: ServerContext, bytes: Buffer, place: string): Promise<void> {
  const path = join(settings.dataFolder, "tmp", randomTail(20));
  try {
    await writeFile(path, bytes, { flush: true });
    await moveInto(path, place);
  } finally {
    await rm(path, { force: true });
  }
}

async function moveInto(path: string, place: string): Promise<void> {
  await mkdir(dirname(place), { recursive: true });
  await rename(path, place);
  await syncFolder(dirname(place));
}

/** A new name in a folder survives a power cut only once the folder itself is written. */
async function syncFolder(path: string): Promise<void> {
  const folder = await open(path, "r");
  try {
    await folder.sync();
  } finally {
    await folder.close();
  }
}

export function storageUse({ db, settings }: ServerContext, teamId: Id): StorageUse {
  const sums = db
    .prepare<[Id], { used: number; held: number }>(
      "SELECT files_used + texts_used AS used, files_held AS held FROM teams WHERE id = ?",
    )
    .get(teamId);
  return { used: sums?.used ?? 0, quota: settings.quota, held: sums?.held ?? 0 };
}

/** Why somebody may write no more notes in a workspace; null where they may. Its files never keep people from it. */
export function fullnessForNotes(
  { db, disk, settings }: ServerContext,
  teamId: Id,
  userId: Id,
): Fullness | null {
  const fullness = disk.fullnessFor(userId);
  if (fullness) return fullness;
  const texts = db.prepare<[Id], number>("SELECT texts_used FROM teams WHERE id = ?").pluck();
  if ((texts.get(teamId) ?? 0) <= Math.max(settings.quota, roomForNotes)) return null;
  return { reason: "notes_full", trashRoom: Number.POSITIVE_INFINITY };
}

/**
 * Deletes files that no workspace names: those of deleted workspaces, and those whose upload broke off
 * before it was written down. A day's grace covers uploads under way.
 */
export async function deleteStrayFiles(server: ServerContext): Promise<void> {
  const folder = join(server.settings.dataFolder, "files");
  const isKept = server.db.prepare<[Id, Hash]>("SELECT 1 FROM files WHERE team = ? AND hash = ?");
  for (const teamId of await namesIn(folder)) {
    for (const prefix of await namesIn(join(folder, teamId))) {
      const hashes = await namesIn(join(folder, teamId, prefix));
      if (server.jobs.isStopping) return;
      for (const hash of hashes) {
        const path = join(folder, teamId, prefix, hash);
        // Asked and deleted without a pause, so that no upload can come between.
        if (isKept.get(teamId, hash)) continue;
        if (statSync(path).mtimeMs < server.clock.now() - day) unlinkSync(path);
      }
    }
  }
}

/**
 * Deletes what lies in one of the data folder's folders and is named nowhere: its writing broke off, or its rows are
 * gone. A day's grace covers what is under way.
 */
export async function deleteStrays(
  { settings, clock, jobs }: ServerContext,
  folder: string,
  named: ReadonlySet<string>,
): Promise<void> {
  for (const name of await namesIn(join(settings.dataFolder, folder))) {
    if (jobs.isStopping) return;
    if (named.has(name)) continue;
    const path = join(settings.dataFolder, folder, name);
    const file = await stat(path).catch(() => null);
    if (file && file.mtimeMs < clock.now() - day) await rm(path, { recursive: true, force: true });
  }
}

/** What lies in a folder; nothing while there is none. */
export async function namesIn(folder: string): Promise<string[]> {
  try {
    return await readdir(folder);
  } catch (error) {
    if (systemCodeOf(error) === "ENOENT") return [];
    throw error;
  }
}
