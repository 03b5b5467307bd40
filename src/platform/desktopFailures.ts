/** What the desktop program tells people when something does not work. The interface shows the sentences as they are. */
export const desktopFailures = {
  unreadableNotes: {
    message: "Your notes on this computer could not be read. They have not been changed.",
  },
  fullDisk: { message: "There is not enough room on this device." },
  missingFile: { message: "This file is not on this device." },
  wrongPicture: { message: "Choose a PNG, JPEG, WebP, or GIF image." },
  largePicture: { message: "Images must be smaller than 15 MB." },
  refused: { message: "Ruvel cannot do that here." },
} as const;
