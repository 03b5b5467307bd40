import { desktop } from "../platform/shell.ts";
import { readLanguage } from "./language.ts";
import type { TextRoom } from "./textRooms.ts";

/**
 * Chooses the interface's language and, for Arabic, turns the document to right-to-left and keeps it
 * translated, with the texts of the first screen and of a given room. Whatever that takes is fetched only then.
 */
export async function startLocalization(room?: TextRoom): Promise<void> {
  const language = readLanguage();
  desktop()?.reportLanguage?.(language);
  if (language !== "ar") return;

  const root = document.documentElement;
  root.lang = "ar";
  root.dir = "rtl";
  const { startArabic } = await import("./arabicInterface.ts");
  await startArabic(root, room);
}
