import { mkdir, readdir, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import type { PublishedPage, SiteLook } from "../../src/api/contract/sharing.ts";
import { randomTail } from "../../src/model/ids.ts";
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

const root = ({ settings }: ServerContext) => join(settings.dataFolder, "published");

interface Publication {
  /** Whom the room on the disk counts for. */
  owner: Id;
  look: SiteLook;
  /** The address that the pictures for link previews lie under, and how a page's is called there. */
  previewUrl(page: PublishedPage): string;
}

/** Writes pages for strangers, and answers where. `keep` then makes them count; when it fails they go again. */
export async function publishPages(
  server: ServerContext,
  request: Request,
  pages: readonly PublishedPage[],
  { owner, look, previewUrl }: Publication,
  keep: (folder: PublishedFolder) => void,
): Promise<void> {
  const { copies, disk, settings } = server;
  const name = randomTail(20);
  const folder = join(root(server), name);
  const share = copies.open(() => owner);
  let size = 0;
  const write = async (file: string, bytes: Buffer) => {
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
      await write(`${page.id}.html`, Buffer.from(html));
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

/** Answers a page or a preview picture of a folder. Names of files are ids of pages: they lead nowhere else. */
export async function answerPublished(
  server: ServerContext,
  request: Request,
  folder: string,
  file: string,
): Promise<Response> {
  const isPicture = file.endsWith(".jpg");
  const id = isPicture ? file.slice(0, -".jpg".length) : file;
  if (!pageIdPattern.test(id)) return notFoundPage();
  const path = join(root(server), folder, isPicture ? file : `${id}.html`);
  const headers = isPicture ? { "Cache-Control": "no-cache" } : siteHeaders(server.settings.sitesUrl);
  return (await fileAnswer(request, path, headers)) ?? notFoundPage();
}

/** Deletes what was written and never came to count, or whose workspace is gone. */
export async function deleteStrayPublications(server: ServerContext): Promise<void> {
  const isKept = server.db.prepare<[string, string]>(
    "SELECT 1 FROM sites WHERE folder = ? UNION ALL SELECT 1 FROM shares WHERE folder = ?",
  );
  for (const name of await readdir(root(server)).catch(() => [])) {
    if (server.jobs.isStopping) return;
    const path = join(root(server), name);
    const { mtimeMs } = await stat(path);
    if (mtimeMs < server.clock.now() - day && !isKept.get(name, name)) {
      await rm(path, { recursive: true, force: true });
    }
  }
}
