import { desktop } from "../../platform/shell.ts";

const widest = 1600;

/** A picture of the desktop window as a data URL; null where there is none to be had. */
export async function captureWindowPicture(): Promise<string | null> {
  try {
    const picture = await desktop()?.captureWindow?.();
    return picture ? `data:image/jpeg;base64,${picture}` : null;
  } catch {
    return null;
  }
}

/** A picture file as a JPEG that is small enough to send. Rejects when it cannot be read. */
export async function screenshotFromFile(file: Blob): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const scale = Math.min(1, widest / picture.naturalWidth);
    const canvas = document.createElement("canvas");
    canvas.width = Math.round(picture.naturalWidth * scale);
    canvas.height = Math.round(picture.naturalHeight * scale);
    const context = canvas.getContext("2d");
    if (!context) throw new Error("This browser draws no pictures");
    // JPEG has no transparency and would turn it black.
    context.fillStyle = "white";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/jpeg", 0.8);
  } finally {
    URL.revokeObjectURL(address);
  }
}
