import { audioExtensions, fileExtension, pictureMimeByExtension, videoExtensions } from "../fileNames.ts";

/** Files of one kind that did not come in for one reason. */
export interface SkippedKind {
  kind: string;
  kinds: string;
  reason: string;
  count: number;
}

/** Pictures that did not come in for one reason. */
export interface SkippedPictures {
  reason: string;
  count: number;
}

const kindsOfFiles: readonly { kind: string; kinds: string; endings: readonly string[] }[] = [
  { kind: "page", kinds: "pages", endings: [".md"] },
  { kind: "video", kinds: "videos", endings: videoExtensions },
  { kind: "audio file", kinds: "audio files", endings: audioExtensions },
  {
    kind: "picture in a format browsers cannot show",
    kinds: "pictures in formats browsers cannot show",
    endings: [".heic", ".heif", ".tif", ".tiff", ".bmp", ".svg"],
  },
  {
    kind: "document",
    kinds: "documents",
    endings: [
      ...[".pdf", ".doc", ".docx", ".xls", ".xlsx", ".ppt", ".pptx"],
      ...[".txt", ".csv", ".zip", ".rar", ".7z"],
    ],
  },
];
const otherFiles = { kind: "other file", kinds: "other files" };

/** Counts what did not come in, by kind and reason, in the order in which each first occurred. */
export class LeftOut {
  readonly files: SkippedKind[] = [];
  readonly pictures: SkippedPictures[] = [];

  add(path: string, reason: string): void {
    const extension = fileExtension(path);
    if (pictureMimeByExtension.has(extension)) {
      const known = this.pictures.find((group) => group.reason === reason);
      if (known) known.count++;
      else this.pictures.push({ reason, count: 1 });
      return;
    }
    const { kind, kinds } = kindsOfFiles.find(({ endings }) => endings.includes(extension)) ?? otherFiles;
    const known = this.files.find((group) => group.kind === kind && group.reason === reason);
    if (known) known.count++;
    else this.files.push({ kind, kinds, reason, count: 1 });
  }
}
