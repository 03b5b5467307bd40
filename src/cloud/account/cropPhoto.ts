/** Side of the stored profile photo in pixels. */
export const avatarSize = 160;

/** The middle square of a picture, small enough to travel with every list of people. */
export async function cropProfilePhoto(file: Blob): Promise<string> {
  const picture = await createImageBitmap(file);
  try {
    const side = Math.min(picture.width, picture.height);
    const canvas = document.createElement("canvas");
    canvas.width = avatarSize;
    canvas.height = avatarSize;
    const context = canvas.getContext("2d");
    if (!context) throw new Error("This browser cannot draw pictures");
    // JPEG knows no transparency: without paper below, it would turn black.
    context.fillStyle = "white";
    context.fillRect(0, 0, avatarSize, avatarSize);
    const [left, top] = [(picture.width - side) / 2, (picture.height - side) / 2];
    context.drawImage(picture, left, top, side, side, 0, 0, avatarSize, avatarSize);
    return canvas.toDataURL("image/jpeg", 0.85);
  } finally {
    picture.close();
  }
}
