import { decodePicture, pictureTypes } from "../kinds/image/pictureFiles.ts";

/** The longest side of an uploaded icon, in pixels. */
const maxIconSide = 512;
export const iconUploadTypes: readonly string[] = [...pictureTypes, "image/svg+xml"];

/** A picture file as a small WebP data URL. */
export const readImageAsWebp = (file: Blob): Promise<string> =>
  decodePicture(file, (picture) => {
    const width = picture.naturalWidth || maxIconSide;
    const height = picture.naturalHeight || maxIconSide;
    const scale = Math.min(1, maxIconSide / Math.max(width, height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/webp", 0.92);
  });
