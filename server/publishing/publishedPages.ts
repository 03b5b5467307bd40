import { createHash } from "node:crypto";
import { mkdir, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import type { PublishedPage, SiteLook } from "../../src/api/contract/sharing.ts";
import { randomTail } from "../../src/model/ids.ts";
import { namesIn } from "../files/fileStore.ts";
import { day } from "../frame/clock.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { checkAgain } from "../frame/requests.ts";
import { inTurns } from "../frame/turns.ts";
import { notFoundPage } from "../website/smallPages.ts";
import { cleanHtml } from "./cleanHtml.ts";
import { siteHeaders, sitePage } from "./sitePage.ts";

/*
 * Pages for readers without an account are written once, when somebody publishes them, and lie in folders of
 * their own: opening one reads a file. A new version is a new folder, so that nobody ever sees half of it.
 */

const jpegStart = "data:image/jpeg;base64,";
const percent = z.number().min(0).max(100);

export const publishedPage: z.ZodType<PublishedPage> = z.object({
  id: z.string().regex(pageIdPattern),
  title: z.string(),
  icon: z.string(),
  cover: z.string(),
  coverPosition: z.object({ x: percent, y: percent }).optional(),
  fullWidth: z.boolean(),
  preview: z.string(),
  html: z.string(),
});

export interface PublishedFolder {
  name: string;
  size: number;
}

type WriteFile = (name: string, bytes: Buffer) => Promise<void>;

const pictureStart = /src="data:image\/(png|jpeg|webp|gif|avif);base64,/g;

/**
 * Pictures come within a page and lie beside it afterwards: readers have the words at once, and fetch each
 * picture once. `pictureUrl` tells where they do.
 */
async function writePictures(
  pageId: Id,
  html: string,
  pictureUrl: Publication["pictureUrl"],
  write: WriteFile,
): Promise<string> {
  const pieces: string[] = [];
  const written = new Set<string>();
  let at = 0;
  for (const { 0: start, 1: type, index } of html.matchAll(pictureStart)) {
    const end = html.indexOf('"', index + start.length);
    const bytes = Buffer.from(html.slice(index + start.length, end), "base64");
    const name = `${pageId}.${createHash("sha256").update(bytes).digest("hex")}.${type}`;
    if (!written.has(name)) await write(name, bytes);
    written.add(name);
    pieces.push(html.slice(at, index), `src="${pictureUrl(name)}`);
    at = end;
  }
  return [...pieces, html.slice(at)].join("");
}

const root = ({ settings }: ServerContext) => join(settings.dataFolder, "published");

interface Publication {
  /** Whom the room on the disk counts for. */
  owner: Id;
  look: SiteLook;
  /** The address that the pictures for link previews lie under, and how a page's is called there. */
  previewUrl(page: PublishedPage): string;
  /** The whole address of a picture in a page. */
  pictureUrl(name: string): string;
}

/** Writes pages for strangers, and answers where. `keep` then makes them count; when it fails they go again. */
export async function publishPages(
  server: ServerContext,
  request: Request,
  pages: readonly PublishedPage[],
  { owner, look, previewUrl, pictureUrl }: Publication,
  keep: (folder: PublishedFolder) => void,
): Promise<void> {
  const { copies, disk, settings } = server;
  const name = randomTail(20);
  const folder = join(root(server), name);
  const share = copies.open(() => owner);
  let size = 0;
  const write: WriteFile = async (file, bytes) => {
    disk.requireRoom();
    share.take(bytes.length);
    size += bytes.length;
    await writeFile(join(folder, file), bytes, { flush: true });
  };
  try {
    await mkdir(folder, { recursive: true });
    for (const page of pages) {
      const preview = page.preview.startsWith(jpegStart)
        ? Buffer.from(page.preview.slice(jpegStart.length), "base64")
        : null;
      const html = sitePage(
        { ...page, html: await inTurns(cleanHtml(page.html)) },
        { look, sitesUrl: settings.sitesUrl, previewUrl: preview && previewUrl(page) },
      );
      await write(`${page.id}.html`, Buffer.from(await writePictures(page.id, html, pictureUrl, write)));
      if (preview) await write(`${page.id}.jpg`, preview);
    }
    checkAgain(request);
    keep({ name, size });
  } catch (error) {
    share.end();
    await rm(folder, { recursive: true, force: true });
    throw error;
  }
}

/** Forgets a folder that nothing names any more. */
export async function removePublished(
  server: ServerContext,
  owner: Id,
  { name, size }: PublishedFolder,
): Promise<void> {
  server.copies.count(owner, -size);
  await rm(join(root(server), name), { recursive: true, force: true });
}

/** A page by its id, its picture for link previews, or one of the pictures in it: all begin with the id. */
const fileName = /^[\w-]{1,100}(\.jpg|\.[0-9a-f]{64}\.[a-z]+)?$/;

/** Answers a page or a picture of a folder. */
export async function answerPublished(
  server: ServerContext,
  request: Request,
  folder: string,
  file: string,
): Promise<Response> {
  const name = fileName.exec(file);
  if (!name) return notFoundPage();
  const isPicture = name[1] !== undefined;
  const path = join(root(server), folder, isPicture ? file : `${file}.html`);
  const headers = isPicture ? { "Cache-Control": "no-cache" } : siteHeaders(server.settings.sitesUrl);
  return (await fileAnswer(request, path, headers)) ?? notFoundPage();
}

/** Deletes what was written and never came to count, or whose workspace is gone. */
export async function deleteStrayPublications(server: ServerContext): Promise<void> {
  const isKept = server.db.prepare<[string, string]>(
    "SELECT 1 FROM sites WHERE folder = ? UNION ALL SELECT 1 FROM shares WHERE folder = ?",
  );
  for (const name of await namesIn(root(server))) {
    if (server.jobs.isStopping) return;
    const path = join(root(server), name);
    const { mtimeMs } = await stat(path);
    if (mtimeMs < server.clock.now() - day && !isKept.get(name, name)) {
      await rm(path, { recursive: true, force: true });
    }
  }
}
