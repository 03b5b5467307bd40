/** What the desktop program tells people when something does not work. The interface shows the sentences as they are. */
export const desktopFailures = {
  unreadableNotes: {
    message: "Your notes on this computer could not be read. They have not been changed.",
  },
  fullDisk: { message: "There is not enough room on this device." },
  missingFile: { message: "This file is not on this device." },
  wrongPicture: { message: "Choose a PNG, JPEG, WebP, or GIF image." },
  largePicture: { message: "Images must be smaller than 15 MB." },
  unknownAddon: { message: "That add-on is not in the catalog." },
  wrongAddon: { message: "The add-on's files do not match the catalog. Nothing was installed." },
  noCatalog: { message: "The add-on could not be fetched. Check your connection and try again." },
  takenPort: { message: "Another program uses the port for AI apps. Close it, then switch this off and on." },
  refused: { message: "Ruvel cannot do that here." },
} as const;
