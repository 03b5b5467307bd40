import { isOfflineError } from "../../../api/apiError.ts";
import { withoutEnding } from "../../../model/media/pictureDescription.ts";
import type { ImageBlock, MediaRef } from "../../../model/records.ts";
import type { ChosenImage } from "../../../platform/desktopBridge.ts";
import { readAsDataUrl, type TeamFileStore } from "../../../store/files/teamFileStore.ts";
import { failureText } from "../failureText.ts";

/** The largest picture file that a page takes. */
export const maxPictureBytes = 15 * 1024 * 1024;
export const pictureTypes: readonly string[] = ["image/png", "image/jpeg", "image/webp", "image/gif"];
export const pictureEndings = ".png,.jpg,.jpeg,.webp,.gif";

export interface PickedPicture {
  dataUrl: MediaRef;
  fileName: string;
}

/** Hands over a picture as the browser shows it; a damaged one fails. */
export async function decodePicture<Result>(file: Blob, use: (picture: HTMLImageElement) => Result) {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    return use(picture);
  } catch {
    throw new Error("Ruvel could not read that image.");
  } finally {
    URL.revokeObjectURL(address);
  }
}

const isWhole = (file: Blob) => decodePicture(file, () => {});

type PictureStore = Pick<TeamFileStore, "upload" | "uploadDataUrl">;

async function stored<Value>(upload: Promise<Value>): Promise<Value> {
  try {
    return await upload;
  } catch (error) {
    throw new Error(failureText(error, "Could not upload that image."));
  }
}

/** Without the server the picture stays in its page, as pasted ones do, until sync takes it to its place. */
async function uploadOrKeep(file: File, files: PictureStore): Promise<MediaRef> {
  try {
    return await files.upload(file);
  } catch (error) {
    if (isOfflineError(error)) return readAsDataUrl(file);
    throw error;
  }
}

/** Takes a chosen or dropped file into the workspace. Every refusal is a sentence for the person. */
export async function takePictureFile(
  file: File,
  files: PictureStore | null,
  check: (file: Blob) => Promise<void> = isWhole,
): Promise<PickedPicture> {
  if (!pictureTypes.includes(file.type)) throw new Error("Choose a PNG, JPEG, WebP, or GIF image.");
  if (file.size > maxPictureBytes) throw new Error("Images must be smaller than 15 MB.");
  await check(file);
  if (files) return { dataUrl: await stored(uploadOrKeep(file, files)), fileName: file.name };
  try {
    return { dataUrl: await readAsDataUrl(file), fileName: file.name };
  } catch {
    throw new Error("Ruvel could not read that image.");
  }
}

/** Lets the desktop shell choose a picture; null when the person changed their mind. */
export async function choosePictureOnDesktop(
  chooseImage: () => Promise<ChosenImage>,
  files: PictureStore | null,
  onUpload: () => void,
): Promise<PickedPicture | null> {
  const chosen = await chooseImage().catch(() => {
    throw new Error("Ruvel could not open that image.");
  });
  if (chosen.error) throw new Error(chosen.error);
  if (chosen.canceled || !chosen.dataUrl) return null;
  const fileName = chosen.fileName || "Image";
  if (!files) return { dataUrl: chosen.dataUrl, fileName };
  onUpload();
  return { dataUrl: (await stored(files.uploadDataUrl(chosen.dataUrl))) ?? chosen.dataUrl, fileName };
}

/** The block with its new picture; a description that somebody wrote stays. */
export function withPicture(image: ImageBlock, { dataUrl, fileName }: PickedPicture): ImageBlock {
  return { ...image, dataUrl, fileName, alt: image.alt || withoutEnding(fileName) };
}
