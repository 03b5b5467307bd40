import { apiPath } from "../../api/apiClient.ts";
import { fileSealLabel } from "../../api/contract/limits.ts";
import { decryptFileBlob, encryptFileBlob } from "../../api/sealing.ts";
import type { ServerClient, UploadedFile } from "../../api/serverClient.ts";
import { bytesToBase64, bytesToHex, sha256 } from "../../model/bytes.ts";
import { dataUrlToBlob } from "../../model/media/dataUrls.ts";
import { fileRef, fileRefHash, isFileRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef, Time } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";

/** Bytes of pictures kept in memory, above which those that nobody looks at go. */
export const fileCacheLimit = 160 * 1024 * 1024;

interface CachedPicture {
  /** How many components show it now. */
  refs: number;
  touched: Time;
  /** The opened picture and its display address, once loaded. */
  loaded?: { blob: Blob; url: string };
  /** The download that everybody waits for. */
  loading?: Promise<string>;
}

type FileClient = Pick<
  ServerClient,
  "uploadFile" | "uploadAttachment" | "downloadFile" | "downloadPath" | "get"
>;

/** Pictures by their references, as far as they are at hand. */
export interface HeldPictures {
  blob(ref: MediaRef): Promise<Blob | undefined>;
}

export interface FileStoreOptions {
  now?: () => Time;
  cacheLimit?: number;
}

/**
 * Pictures and files of a cloud workspace. They live on the server under the hash of their stored
 * bytes; in an encrypted workspace they are sealed with the notes key before they leave the device.
 */
export class TeamFileStore {
  protected readonly client: FileClient;
  protected readonly teamId: string;
  readonly #key: CryptoKey | null;
  readonly #now: () => Time;
  readonly #cacheLimit: number;
  readonly #pictures = new Map<string, CachedPicture>();
  readonly #listeners = new Set<() => void>();
  #bytes = 0;

  constructor(
    client: FileClient,
    teamId: string,
    key: CryptoKey | null = null,
    options: FileStoreOptions = {},
  ) {
    this.client = client;
    this.teamId = teamId;
    this.#key = key;
    this.#now = options.now ?? Date.now;
    this.#cacheLimit = options.cacheLimit ?? fileCacheLimit;
  }

  /** Tells when display addresses come or go. */
  subscribe(listener: () => void): Unsubscribe {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** The display address of a picture that is at hand. */
  peek(ref: MediaRef): string | undefined {
    const picture = this.#pictures.get(fileRefHash(ref));
    if (!picture?.loaded) return undefined;
    picture.touched = this.#now();
    return picture.loaded.url;
  }

  /** A retained picture stays in memory until it is released as often. */
  retain(ref: MediaRef): void {
    this.#entry(hashOf(ref)).refs++;
  }

  release(ref: MediaRef): void {
    const picture = this.#pictures.get(fileRefHash(ref));
    if (!picture) return;
    picture.refs = Math.max(0, picture.refs - 1);
    this.#trim();
  }

  /** The display address of a picture, downloaded once however many ask for it. */
  async load(ref: MediaRef): Promise<string> {
    const hash = hashOf(ref);
    const picture = this.#entry(hash);
    if (picture.loaded) return picture.loaded.url;
    picture.loading ??= this.#download(hash, picture).finally(() => {
      picture.loading = undefined;
    });
    return picture.loading;
  }

  async blob(ref: MediaRef): Promise<Blob> {
    await this.load(ref);
    // A picture that memory has no room for is gone again as soon as nobody shows it.
    return this.#pictures.get(fileRefHash(ref))?.loaded?.blob ?? this.downloadAttachment(ref);
  }

  /** Goes on giving the pictures that are in memory now, after this store has ended. */
  hold(): HeldPictures {
    const pictures = new Map(this.#pictures);
    return { blob: async (ref) => pictures.get(fileRefHash(ref))?.loaded?.blob };
  }

  /** Stores a picture and answers its reference; it can be shown at once. */
  async upload(blob: Blob): Promise<MediaRef> {
    const ref = await this.uploadPicture(blob);
    const picture = this.#entry(fileRefHash(ref));
    if (!picture.loaded) this.#keep(picture, blob);
    return ref;
  }

  /** Stores one of many pictures, on the server in any case; memory keeps nothing of it. */
  async uploadPicture(blob: Blob): Promise<MediaRef> {
    return fileRef(await this.#send(blob, (body) => this.client.uploadFile(this.teamId, body)));
  }

  /** Stores any file; memory keeps nothing of it. */
  async uploadAttachment(blob: Blob): Promise<MediaRef> {
    return fileRef(await this.#send(blob, (body) => this.client.uploadAttachment(this.teamId, body)));
  }

  async downloadAttachment(ref: MediaRef): Promise<Blob> {
    const hash = hashOf(ref);
    return this.#open(hash, await this.download(hash));
  }

  /** Moves an inline picture into the store; nothing for a text that is none. */
  async uploadDataUrl(text: string): Promise<MediaRef | undefined> {
    const blob = dataUrlToBlob(text);
    return blob ? this.upload(blob) : undefined;
  }

  /** How much room the workspace takes on the server. */
  storage(): Promise<unknown> {
    return this.client.get(apiPath`/api/teams/${this.teamId}/storage`);
  }

  /** Gives all memory back; downloads under way end with "closed". */
  dispose(): void {
    for (const picture of this.#pictures.values())
      if (picture.loaded) URL.revokeObjectURL(picture.loaded.url);
    this.#pictures.clear();
    this.#bytes = 0;
    this.#changed();
  }

  protected download(hash: string): Promise<Blob> {
    return this.client.downloadFile(this.teamId, hash);
  }

  async #download(hash: string, picture: CachedPicture): Promise<string> {
    const blob = await this.#open(hash, await this.download(hash));
    if (this.#pictures.get(hash) !== picture) throw new Error("closed");
    return picture.loaded?.url ?? this.#keep(picture, blob);
  }

  async #send(blob: Blob, upload: (body: Blob) => Promise<UploadedFile>): Promise<string> {
    const body = this.#key ? await encryptFileBlob(this.#key, blob, fileSealLabel(this.teamId)) : blob;
    const { hash } = (await upload(body)).file;
    await this.#checkHash(body, hash);
    return hash;
  }

  async #open(hash: string, stored: Blob): Promise<Blob> {
    if (!this.#key) return stored;
    await this.#checkHash(stored, hash);
    return decryptFileBlob(this.#key, stored, fileSealLabel(this.teamId));
  }

  async #checkHash(stored: Blob, hash: string): Promise<void> {
    if (this.#key && (await blobSha256(stored)) !== hash)
      throw new Error("This file was changed on the server, so Ruvel won't open it.");
  }

  #entry(hash: string): CachedPicture {
    const known = this.#pictures.get(hash);
    if (known) return known;
    const picture = { refs: 0, touched: this.#now() };
    this.#pictures.set(hash, picture);
    return picture;
  }

  #keep(picture: CachedPicture, blob: Blob): string {
    const url = URL.createObjectURL(blob);
    picture.loaded = { blob, url };
    picture.touched = this.#now();
    this.#bytes += blob.size;
    this.#trim();
    this.#changed();
    return url;
  }

  /** Lets the pictures go that nobody shows, those unseen for longest first, until the rest fits. */
  #trim(): void {
    if (this.#bytes <= this.#cacheLimit) return;
    const idle = [...this.#pictures]
      .filter(([, picture]) => picture.loaded && picture.refs === 0)
      .sort(([, a], [, b]) => a.touched - b.touched);
    for (const [hash, { loaded }] of idle) {
      if (this.#bytes <= this.#cacheLimit || !loaded) break;
      URL.revokeObjectURL(loaded.url);
      this.#bytes -= loaded.blob.size;
      this.#pictures.delete(hash);
    }
    this.#changed();
  }

  #changed(): void {
    for (const listener of this.#listeners) listener();
  }
}

/** References come from other people's pages: only a real hash may become part of an address. */
function hashOf(ref: MediaRef): string {
  if (!isFileRef(ref)) throw new Error("This file cannot be found.");
  return fileRefHash(ref);
}

/** The pictures of a page that another workspace shares with this person. */
export class SharedPageFileStore extends TeamFileStore {
  readonly #pageId: string;

  constructor(client: FileClient, teamId: string, pageId: string) {
    super(client, teamId);
    this.#pageId = pageId;
  }

  protected override download(hash: string): Promise<Blob> {
    return this.client.downloadPath(apiPath`/api/shared/${this.teamId}/${this.#pageId}/files/${hash}`);
  }

  override async upload(): Promise<MediaRef> {
    throw new Error("Pictures can't be added to a page shared with you. Paste a picture's web link instead.");
  }

  override async uploadAttachment(): Promise<MediaRef> {
    throw new Error("Files can't be added to a page shared with you.");
  }
}

/**
 * For a private workspace with an encrypted copy in the cloud: pictures stay in the device's notes,
 * and only `uploadDataUrl` and attachments go to the server.
 */
export class InlineImageStore extends TeamFileStore {
  override upload(blob: Blob): Promise<MediaRef> {
    return readAsDataUrl(blob);
  }

  override async uploadDataUrl(text: string): Promise<MediaRef | undefined> {
    const blob = dataUrlToBlob(text);
    return blob ? super.upload(blob) : undefined;
  }
}

/** Files of up to so many bytes are hashed whole. */
const largestWhole = 8 * 1024 * 1024;

/** The hash by which a file is named; a large one is read in pieces. */
export async function blobSha256(blob: Blob): Promise<string> {
  if (blob.size <= largestWhole) return sha256(await blob.arrayBuffer());
  const hash = (await import("@noble/hashes/sha2.js")).sha256.create();
  const pieceLength = 512 * 1024;
  for (let at = 0; at < blob.size; at += pieceLength)
    hash.update(new Uint8Array(await blob.slice(at, at + pieceLength).arrayBuffer()));
  return bytesToHex(hash.digest());
}

export async function readAsDataUrl(blob: Blob): Promise<string> {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  return `data:${blob.type || "application/octet-stream"};base64,${bytesToBase64(bytes)}`;
}
