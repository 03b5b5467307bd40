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
import type { Share } from "../frame/sharedRoom.ts";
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

/** Pages for strangers on their way to the disk, in one request or in several. Nobody reads them until they are kept. */
export class PublicationDraft {
  readonly #name = randomTail(20);
  readonly #share: Share;
  readonly #files: PublishedFiles;
  readonly pageIds: Id[] = [];
  #isGone = () => false;

  constructor(
    private readonly server: ServerContext,
    private readonly publication: Publication,
  ) {
    const { copies, disk } = server;
    this.#share = copies.open(() => publication.owner);
    const requireRoom = (size: number) => {
      if (this.#isGone()) throw new ApiError("bad_request");
      disk.requireRoom();
      this.#share.take(size);
    };
    this.#files = new PublishedFiles(join(root(server), this.#name), requireRoom, publication.pictureUrl);
  }

  /** Adds the pages of a request. When it fails, everything goes that earlier ones brought. */
  async write(request: Request, pages: readonly PublishedPage[]): Promise<void> {
    this.#isGone = () => request.env.outgoing.destroyed;
    const groups = [this.publication.owner];
    await this.#orDrop(async () => {
      if (this.pageIds.length + pages.length > mostPages) throw new ApiError("too_large");
      await publishing.run({ groups, isGone: this.#isGone }, () => this.#writeAll(pages));
      checkAgain(request);
    });
  }

  async #writeAll(pages: readonly PublishedPage[]): Promise<void> {
    const { look, previewUrl } = this.publication;
    const { sitesUrl } = this.server.settings;
    await mkdir(this.#files.folder, { recursive: true });
    for (const page of pages) {
      const picture = readPicture(page.preview);
      const preview = picture?.type === "jpeg" ? picture : null;
      const [head, foot] = sitePage(page, { look, sitesUrl, previewUrl: preview && previewUrl(page) });
      const html = await inTurns(cleanHtml(page.html));
      await this.#files.writePage(page.id, [...headPieces(head), ...html, Buffer.from(foot)]);
      if (preview) await this.#files.write(`${page.id}.jpg`, await inTurns(pictureBytes(preview)));
      this.pageIds.push(page.id);
    }
  }

  /** `keep` makes the pages count. */
  keep = (keep: (folder: PublishedFolder) => void): Promise<void> =>
    this.#orDrop(async () => keep({ name: this.#name, size: this.#files.size }));

  async #orDrop(act: () => Promise<void>): Promise<void> {
    try {
      await act();
    } catch (error) {
      await this.drop();
      throw error;
    }
  }

  async drop(): Promise<void> {
    this.#share.end();
    await rm(this.#files.folder, { recursive: true, force: true });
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
