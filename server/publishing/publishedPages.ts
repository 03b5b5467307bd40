import { createHash } from "node:crypto";
import { mkdir, readdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import type { PublishedPage, SiteLook } from "../../src/api/contract/sharing.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError } from "../frame/apiError.ts";
import { largerPieces } from "../frame/bodies.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { FairLine } from "../frame/fairLine.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { checkAgain } from "../frame/requests.ts";
import { inTurns } from "../frame/turns.ts";
import { notFoundPage } from "../website/smallPages.ts";
import { cleanHtml, type HtmlPiece } from "./cleanHtml.ts";
import { type InlinePicture, pictureBytes, readPicture } from "./inlinePictures.ts";
import { siteHeaders, sitePage } from "./sitePage.ts";

/*
 * Pages for readers without an account are written once, when somebody publishes them, and lie in folders of
 * their own: opening one reads a file. A new version is a new folder, so that nobody ever sees half of it.
 */

const percent = z.number().min(0).max(100);

/** Longer than anybody's titles, addresses and gradients. */
const longestText = 4000;
const text = z.string().transform((whole) => whole.slice(0, longestText));
/** Only pictures are longer. Where nothing in one must be written as an entity, none has to be looked for. */
const textOrPicture = z
  .string()
  .transform((whole) => (whole.length <= longestText || isPlainPicture(whole) ? whole : ""));
const isPlainPicture = (value: string) =>
  readPicture(value) !== null && !["&", "<", ">", '"', "'"].some((sign) => value.includes(sign));

export const publishedPage: z.ZodType<PublishedPage> = z.object({
  id: z.string().regex(pageIdPattern),
  title: text,
  icon: textOrPicture,
  cover: textOrPicture,
  coverPosition: z.object({ x: percent, y: percent }).optional(),
  fullWidth: z.boolean(),
  preview: z.string(),
  html: z.string(),
});

export interface PublishedFolder {
  name: string;
  size: number;
}

/** Every file takes its time on the disk: further pictures of a publication stay within their pages. */
const mostPictures = 500;
const mostPages = 5000;
/** What a file takes of the disk at least. */
const smallestFile = 4096;
/** Publications that are written at a time; whoever else publishes waits for their turn. */
const publishing = new FairLine(2);

/** The pictures that lie beside the pages: readers have the words at once, and fetch each picture once. */
const besidePage = new Set(["png", "jpeg", "webp", "gif", "avif"]);
const pictureInHead = /(?<=src=")data:image\/[^"]*/g;

/** A folder of pages that is being written. */
class PublishedFiles {
  size = 0;
  readonly #pictures = new Set<string>();

  constructor(
    readonly folder: string,
    /** Throws when there is no room for a file, or nobody waits for it any more. */
    private readonly requireRoom: (size: number) => void,
    private readonly pictureUrl: Publication["pictureUrl"],
  ) {}

  async write(name: string, pieces: Buffer[]): Promise<void> {
    const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
    const size = Math.max(smallestFile, length);
    this.requireRoom(size);
    this.size += size;
    await writeFile(join(this.folder, name), largerPieces(pieces), { flush: true });
  }

  async writePage(id: Id, html: HtmlPiece[]): Promise<void> {
    const pieces: Buffer[] = [];
    for (const piece of html) {
      if (Buffer.isBuffer(piece)) pieces.push(piece);
      else pieces.push(...(await this.#place(id, piece)));
    }
    await this.write(`${id}.html`, pieces);
  }

  /** Answers the address of a picture, as pieces of the page. */
  async #place(pageId: Id, picture: InlinePicture): Promise<Buffer[]> {
    const { type } = picture;
    const bytes = await inTurns(pictureBytes(picture));
    const hash = createHash("sha256");
    for (const piece of bytes) hash.update(piece);
    const name = `${pageId}.${hash.digest("hex")}.${type}`;
    if (!this.#pictures.has(name)) {
      if (!besidePage.has(type) || this.#pictures.size >= mostPictures) {
        const start = Buffer.from(`data:image/${type};base64,`);
        return [start, ...bytes.map((piece) => Buffer.from(piece.toString("base64")))];
      }
      this.#pictures.add(name);
      await this.write(name, bytes);
    }
    return [Buffer.from(this.pictureUrl(name))];
  }
}

/** Splits the few pictures off that stand above the text of a page. */
function headPieces(html: string): HtmlPiece[] {
  const pieces: HtmlPiece[] = [];
  let at = 0;
  for (const { 0: address, index } of html.matchAll(pictureInHead)) {
    const picture = readPicture(address);
    if (!picture) continue;
    pieces.push(Buffer.from(html.slice(at, index)), picture);
    at = index + address.length;
  }
  return [...pieces, Buffer.from(html.slice(at))];
}

/** Of the data folder. */
export const publishedFolder = "published";
const root = ({ settings }: ServerContext) => join(settings.dataFolder, publishedFolder);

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
  if (pages.length > mostPages) throw new ApiError("too_large");
  const name = randomTail(20);
  const share = copies.open(() => owner);
  const isGone = () => request.env.outgoing.destroyed;
  const requireRoom = (size: number) => {
    if (isGone()) throw new ApiError("bad_request");
    disk.requireRoom();
    share.take(size);
  };
  const files = new PublishedFiles(join(root(server), name), requireRoom, pictureUrl);
  const writeAll = async () => {
    await mkdir(files.folder, { recursive: true });
    for (const page of pages) {
      const picture = readPicture(page.preview);
      const preview = picture?.type === "jpeg" ? picture : null;
      const place = { look, sitesUrl: settings.sitesUrl, previewUrl: preview && previewUrl(page) };
      const [head, foot] = sitePage(page, place);
      const html = await inTurns(cleanHtml(page.html));
      await files.writePage(page.id, [...headPieces(head), ...html, Buffer.from(foot)]);
      if (preview) await files.write(`${page.id}.jpg`, await inTurns(pictureBytes(preview)));
    }
  };
  try {
    await publishing.run({ groups: [owner], isGone }, writeAll);
    checkAgain(request);
    keep({ name, size: files.size });
  } catch (error) {
    share.end();
    await rm(files.folder, { recursive: true, force: true });
    throw error;
  }
}

/** The pages that a folder holds. */
export async function publishedPageIds(server: ServerContext, folder: string): Promise<Id[]> {
  const names = await readdir(join(root(server), folder)).catch(() => []);
  return names.flatMap((name) => (name.endsWith(".html") ? [name.slice(0, -".html".length)] : []));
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
