import { pictureTypes } from "../kinds/image/pictureFiles.ts";

/** The longest side of an uploaded icon, in pixels. */
const maxIconSide = 512;
export const iconUploadTypes: readonly string[] = [...pictureTypes, "image/svg+xml"];

/** A picture file as a small WebP data URL. */
export async function readImageAsWebp(file: Blob): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const width = picture.naturalWidth || maxIconSide;
    const height = picture.naturalHeight || maxIconSide;
    const scale = Math.min(1, maxIconSide / Math.max(width, height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/webp", 0.92);
  } catch {
    throw new Error("Ruvel could not read that image.");
  } finally {
    URL.revokeObjectURL(address);
  }
}
