import type { BinaryFileData, ExcalidrawImperativeAPI } from "@excalidraw/excalidraw/types";
import { base64ToBytes } from "../../../model/bytes.ts";
import type { MediaRef } from "../../../model/records.ts";
import type { DrawingData, ReadFile } from "../drawingData.ts";

type Files = Record<string, MediaRef>;

/** The content of a `data:` address. */
export function decodeDataUrl(address: string): Blob {
  const comma = address.indexOf(",");
  const [head, body] = [address.slice("data:".length, comma), address.slice(comma + 1)];
  const [type = ""] = head.split(";");
  const content = head.includes(";base64") ? base64ToBytes(body) : decodeURIComponent(body);
  return new Blob([content], { type: type || "application/octet-stream" });
}

/** Keeps a file with the workspace. Without a connection it stays in the block, and moves when there is one. */
export async function keepFile(
  dataUrl: string,
  upload: (file: Blob) => Promise<MediaRef>,
): Promise<MediaRef> {
  try {
    return await upload(decodeDataUrl(dataUrl));
  } catch (error) {
    console.warn("Whiteboard: could not store a picture", error);
    return dataUrl;
  }
}

/** The pictures of a drawing by their ids; one that cannot be read is left out. */
export async function readPictures(
  { fileMeta }: DrawingData,
  files: Files,
  toDataUrl: ReadFile,
  isNeeded: (id: string) => boolean = () => true,
): Promise<BinaryFileData[]> {
  const pictures = await Promise.all(
    Object.entries(fileMeta).map(async ([id, { mimeType, created }]) => {
      const reference = files[id];
      const dataURL = reference && isNeeded(id) ? await toDataUrl(reference).catch(() => "") : "";
      return { id, mimeType, created, dataURL } as BinaryFileData;
    }),
  );
  return pictures.filter(({ dataURL }) => dataURL);
}

/** Gives the editor the pictures that it lacks. */
export async function restoreDrawingFiles(
  editor: Pick<ExcalidrawImperativeAPI, "getFiles" | "addFiles">,
  data: DrawingData,
  files: Files,
  toDataUrl: ReadFile,
): Promise<void> {
  const known = editor.getFiles();
  const pictures = await readPictures(data, files, toDataUrl, (id) => !Object.hasOwn(known, id));
  if (pictures.length > 0) editor.addFiles(pictures);
}
