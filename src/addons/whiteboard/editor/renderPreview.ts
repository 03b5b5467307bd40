/*
 * Turns a drawing into an SVG `data:` address with its size, and can put that picture among the
 * workspace's files. Drawing reads the pictures first, lets Excalidraw export the elements that
 * are not deleted, marks the result and then encodes it. Keeping builds on that and hands out the
 * address before the upload starts.
 */
import { exportToSvg, restoreElements } from "@excalidraw/excalidraw";
import type { BinaryFiles } from "@excalidraw/excalidraw/types";
import { bytesToBase64 } from "../../../model/bytes.ts";
import type { MediaRef } from "../../../model/records.ts";
import { type DrawingData, isShown, type ReadFile } from "../drawingData.ts";
import { keepPhotos, stampPicture } from "../drawnPicture.ts";
import { keepFile, readPictures } from "./drawingFiles.ts";

const margin = 16;

interface Picture {
  /** A `data:` address. */
  url: string;
  width: number;
  height: number;
}

interface Preview extends Omit<Picture, "url"> {
  src: MediaRef;
}

/**
 * A missing colour counts as white. For white the export gets no background, so the picture stays
 * transparent there.
 */
const isWhite = (color = "#ffffff") => /^#?(fff|ffffff)$/i.test(color);

/** Draws the picture that the page shows while the editor is closed; nothing for an empty drawing. */
export async function drawPicture(
  data: DrawingData,
  files: Record<string, MediaRef>,
  toDataUrl: ReadFile,
): Promise<Picture | null> {
  if (!data.elements.some(isShown)) return null;
  const pictures = await readPictures(data, files, toDataUrl);
  const svg = await exportToSvg({
    elements: restoreElements(data.elements as never, null).filter((element) => !element.isDeleted),
    appState: {
      ...data.appState,
      exportBackground: !isWhite(data.appState.viewBackgroundColor),
      exportWithDarkMode: false,
      exportEmbedScene: false,
    },
    files: Object.fromEntries(pictures.map((picture) => [picture.id, picture])) as BinaryFiles,
    exportPadding: margin,
  });
  // Both work on the SVG element itself, so they must come before it is turned into text.
  stampPicture(svg, data);
  keepPhotos(svg, data);
  // Base64 is made from bytes, so the text becomes UTF-8 first and letters of any script survive.
  const text = new TextEncoder().encode(new XMLSerializer().serializeToString(svg));
  // A missing or unreadable size becomes 0 instead of NaN.
  const sizeOf = (name: string) => Number(svg.getAttribute(name)) || 0;
  return {
    url: `data:image/svg+xml;base64,${bytesToBase64(text)}`,
    width: sizeOf("width"),
    height: sizeOf("height"),
  };
}

/** The same, kept with the workspace. `onDrawn` has it earlier. */
export async function renderPreview(
  data: DrawingData,
  files: Record<string, MediaRef>,
  toDataUrl: ReadFile,
  upload: (file: Blob) => Promise<MediaRef>,
  onDrawn: (url: string) => void = () => {},
): Promise<Preview | null> {
  const picture = await drawPicture(data, files, toDataUrl);
  if (!picture) return null;
  const { url, width, height } = picture;
  // Called before the upload, so the caller has the picture even if storing it fails.
  onDrawn(url);
  return { src: await keepFile(url, upload), width, height };
}
