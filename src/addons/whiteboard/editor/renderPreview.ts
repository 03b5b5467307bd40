import { exportToSvg, restoreElements } from "@excalidraw/excalidraw";
import type { BinaryFiles } from "@excalidraw/excalidraw/types";
import { bytesToBase64 } from "../../../model/bytes.ts";
import type { MediaRef } from "../../../model/records.ts";
import { type DrawingData, isShown, type ReadFile } from "../drawingData.ts";
import { stampPicture } from "../drawnPicture.ts";
import { keepFile, readPictures } from "./drawingFiles.ts";

const margin = 16;

interface Preview {
  src: MediaRef;
  width: number;
  height: number;
}

const isWhite = (color = "#ffffff") => /^#?(fff|ffffff)$/i.test(color);

/**
 * Draws the picture that the page shows while the editor is closed, and keeps it with the workspace; nothing for an
 * empty drawing. `onDrawn` has it earlier.
 */
export async function renderPreview(
  data: DrawingData,
  files: Record<string, MediaRef>,
  toDataUrl: ReadFile,
  upload: (file: Blob) => Promise<MediaRef>,
  onDrawn: (url: string) => void = () => {},
): Promise<Preview | null> {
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
  stampPicture(svg, data);
  const text = new TextEncoder().encode(new XMLSerializer().serializeToString(svg));
  const url = `data:image/svg+xml;base64,${bytesToBase64(text)}`;
  onDrawn(url);
  const sizeOf = (name: string) => Number(svg.getAttribute(name)) || 0;
  return {
    src: await keepFile(url, upload),
    width: sizeOf("width"),
    height: sizeOf("height"),
  };
}
