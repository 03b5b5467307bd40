import type { Bytes } from "../../../model/bytes.ts";
import type { MediaRef } from "../../../model/records.ts";
import { ArchiveError, type ArchiveReport } from "../archive/archiveReport.ts";
import { type ImportSource, isSystemFile, pickedArchives } from "../archive/pickedFiles.ts";
import { readZipStream } from "../archive/readZipStream.ts";
import { attachedTables } from "../convert/databases/exportDatabases.ts";
import { importInSteps } from "../convert/importNotionExport.ts";
import { baseName, fileExtension, pictureMimeByExtension } from "../fileNames.ts";
import type { ImportResult, StoredFile } from "../importTypes.ts";
import { FilesByPath } from "./filesByPath.ts";
import { type FileAnswer, maxAttachmentBytes, type PictureAnswer } from "./importStores.ts";
import { LeftOut, type SkippedKind, type SkippedPictures } from "./leftOut.ts";
import { orAborted, pausesForUi, throwIfAborted, yieldToUi } from "./pauses.ts";
import { type GatheredFile, gatherBytes, gatherFile, readFileChunks } from "./readPieces.ts";
import { deleteOldTemporaryFiles } from "./temporaryFiles.ts";
import { notSaved, type Skipped } from "./uploadWithRetry.ts";

export interface ImportProgress {
  phase: "reading" | "building";
  readBytes: number;
  totalBytes: number;
  /** Pages read, and pictures and other files stored. */
  pages: number;
  images: number;
  files: number;
}

/** What did not come in, and why. */
export interface ImportReport {
  archives: ArchiveReport[];
  /** Link targets that the download did not hold. */
  missing: string[];
  skipped: SkippedKind[];
  notStored: SkippedPictures[];
  /** How many pages had no clear place. */
  unplaced: number;
  incomplete: boolean;
}

export interface RunOptions {
  sources: readonly ImportSource[];
  storeImage(picture: Blob, path: string): Promise<PictureAnswer>;
  /** Absent where only pictures can be kept. */
  storeFile?(file: Blob, path: string): Promise<FileAnswer>;
  signal: AbortSignal;
  onProgress(progress: ImportProgress): void;
  /** How many pictures and files are stored at once; reading waits meanwhile. */
  parallel?: number;
  cover?: () => MediaRef | undefined;
}

const progressInterval = 120;
const megabyte = 1024 * 1024;
/** Texts wait in memory until pages are made of them: no page comes near this, and no export. */
const longestText = 16 * megabyte;
const allTexts = 256 * megabyte;
/** Bytes of files that are stored at once: whoever seals them holds them in memory. A larger one comes alone. */
const mostStoring = 64 * megabyte;

/**
 * Reads everything that was picked, stores pictures and files on the way, and makes pages of it. Writes nothing
 * into the workspace.
 */
export function runNotionImport(
  options: RunOptions,
): Promise<{ result: ImportResult; report: ImportReport }> {
  return new ImportRun(options).run();
}

class ImportRun {
  readonly #options: RunOptions;
  readonly #progress: ImportProgress;
  #lastReport = Number.NEGATIVE_INFINITY;
  readonly #breathe = pausesForUi();

  readonly #texts = new FilesByPath<Bytes>(areEqual);
  #textBytes = 0;
  readonly #pictures = new FilesByPath<MediaRef>((one, other) => one === other);
  readonly #files = new FilesByPath<StoredFile & { size: number }>(
    (one, other) => one.ref === other.ref && one.fileId === other.fileId,
  );
  readonly #present: string[] = [];
  readonly #leftOut = new LeftOut();
  /** What is being stored now. */
  readonly #stores = new Set<Promise<void>>();
  #storingBytes = 0;

  constructor(options: RunOptions) {
    this.#options = options;
    const totalBytes = options.sources.reduce((sum, { file }) => sum + file.size, 0);
    this.#progress = { phase: "reading", readBytes: 0, totalBytes, pages: 0, images: 0, files: 0 };
  }

  async run(): Promise<{ result: ImportResult; report: ImportReport }> {
    const { signal } = this.#options;
    await deleteOldTemporaryFiles().catch(() => {});
    const archives = await this.#readSources();
    await this.#keepAttachedTables();
    while (this.#stores.size > 0) await this.#oneStored();
    throwIfAborted(signal);

    this.#progress.phase = "building";
    this.#tellProgress(true);
    await yieldToUi();
    const result = await this.#build();
    const isWhole = archives.every(({ complete, checksumFailures }) => complete && !checksumFailures.length);
    const report: ImportReport = {
      archives,
      missing: result.missing,
      skipped: this.#leftOut.files,
      notStored: this.#leftOut.pictures,
      unplaced: result.unplaced.length,
      incomplete: !isWhole || result.missing.length > 0,
    };
    return { result, report };
  }

  /** Makes the pages, with pauses for the interface. */
  async #build(): Promise<ImportResult> {
    const { signal, cover } = this.#options;
    // They were stored in any order, and may end up one below the other.
    const places = new Map(this.#present.map((path, index) => [path, index]));
    const placeOf = (path: string) => places.get(path) ?? places.size;
    const inOrder = <Value>(files: ReadonlyMap<string, Value>) =>
      new Map([...files].sort(([one], [other]) => placeOf(one) - placeOf(other)));
    const steps = importInSteps(this.#texts, {
      media: inOrder(this.#pictures),
      attachments: inOrder(this.#files),
      present: this.#present,
      cover,
    });
    for (;;) {
      const step = steps.next();
      if (step.done) return step.value;
      await this.#breathe();
      throwIfAborted(signal);
    }
  }

  async #readSources(): Promise<ArchiveReport[]> {
    const { sources, signal } = this.#options;
    const archives = new Set(pickedArchives(sources));
    const reports: ArchiveReport[] = [];
    for (const source of sources) {
      throwIfAborted(signal);
      const { file, path } = source;
      if (archives.has(source)) {
        const pieces = readFileChunks(file, signal, (length) => this.#countRead(length));
        const takeEntry = (entry: { path: string; data: AsyncIterable<Bytes> }) =>
          this.#take(entry.path, entry.data);
        await readZipStream(pieces, takeEntry, path, reports, this.#breathe);
      } else {
        await this.#take(path, file);
        this.#countRead(file.size);
        await this.#breathe();
      }
    }
    for (const path of reports.flatMap(({ unreadable }) => unreadable)) {
      this.#present.push(path);
      this.#leftOut.add(path, "Packed in a way Ruvel cannot read");
    }
    return reports;
  }

  /** Takes in one file: a text at once, anything else as soon as there is room to store it. */
  async #take(path: string, data: File | AsyncIterable<Bytes>): Promise<void> {
    if (isSystemFile(path)) return;
    this.#present.push(path);
    try {
      if ([".md", ".csv"].includes(fileExtension(path))) await this.#takeText(path, data);
      else await this.#takeFile(path, data);
    } catch (error) {
      if (error instanceof ArchiveError) this.#leftOut.add(path, "Only a part of it was in the download");
      throw error;
    }
  }

  async #takeText(path: string, data: File | AsyncIterable<Bytes>): Promise<void> {
    const pieces = data instanceof Blob ? readFileChunks(data, this.#options.signal) : data;
    const text = await gatherBytes(pieces, Math.min(longestText, allTexts - this.#textBytes));
    if (!text) {
      this.#leftOut.add(path, "More text than Ruvel can bring in at once");
      return;
    }
    if (!this.#texts.add(path, text)) return;
    this.#textBytes += text.length;
    if (fileExtension(path) === ".md") this.#progress.pages++;
  }

  /** Only once all names are known can a table be told from a database. */
  async #keepAttachedTables(): Promise<void> {
    for (const path of attachedTables(this.#texts)) {
      const table = new File([this.#texts.get(path) ?? ""], baseName(path), { type: "text/csv" });
      this.#texts.delete(path);
      await this.#takeFile(path, table);
    }
  }

  async #takeFile(path: string, data: File | AsyncIterable<Bytes>): Promise<void> {
    const { storeFile, parallel = 4, signal } = this.#options;
    const pictureType = pictureMimeByExtension.get(fileExtension(path));
    if (!pictureType && !storeFile) {
      this.#leftOut.add(path, "Not supported here yet");
      return;
    }
    const gathered = await asFile(data, pictureType);
    if ("skipped" in gathered) {
      this.#leftOut.add(path, gathered.skipped);
      return;
    }
    const { content, discard } = gathered;
    const hasRoom = () =>
      this.#stores.size === 0 ||
      (this.#stores.size < parallel && this.#storingBytes + content.size <= mostStoring);
    try {
      while (!hasRoom()) await this.#oneStored();
      throwIfAborted(signal);
    } catch (error) {
      await discard();
      throw error;
    }
    this.#storingBytes += content.size;
    const store = (pictureType ? this.#storePicture(content, path) : this.#storeFile(content, path))
      .catch(() => this.#leftOut.add(path, notSaved.skipped))
      .finally(() => {
        this.#stores.delete(store);
        this.#storingBytes -= content.size;
        this.#tellProgress();
        // It may be gone already; what stays is deleted another day.
        discard().catch(() => {});
      });
    this.#stores.add(store);
  }

  async #storePicture(picture: Blob, path: string): Promise<void> {
    const answer = await this.#options.storeImage(picture, path);
    if (typeof answer !== "string") this.#leftOut.add(path, answer.skipped);
    else if (this.#pictures.add(path, answer)) this.#progress.images++;
  }

  async #storeFile(file: Blob, path: string): Promise<void> {
    const answer = await this.#options.storeFile?.(file, path);
    if (!answer) return;
    if ("skipped" in answer) this.#leftOut.add(path, answer.skipped);
    else if (this.#files.add(path, answer)) this.#progress.files++;
  }

  /** Waits until one more is stored; not for uploads that go on after the person has cancelled. */
  #oneStored(): Promise<void> {
    return orAborted(Promise.race(this.#stores), this.#options.signal);
  }

  #countRead(length: number): void {
    this.#progress.readBytes += length;
    this.#tellProgress();
  }

  #tellProgress(isForced = false): void {
    const now = performance.now();
    if (!isForced && now - this.#lastReport < progressInterval) return;
    this.#lastReport = now;
    this.#options.onProgress({ ...this.#progress });
  }
}

/** A file to be stored, or why it cannot be. */
async function asFile(data: File | AsyncIterable<Bytes>, pictureType = ""): Promise<GatheredFile | Skipped> {
  if (!(data instanceof Blob)) return gatherFile(data, pictureType, maxAttachmentBytes);
  const content = data.type || !pictureType ? data : data.slice(0, data.size, pictureType);
  return { content, discard: async () => {} };
}

function areEqual(one: Uint8Array, other: Uint8Array): boolean {
  return one.length === other.length && one.every((byte, index) => byte === other[index]);
}
