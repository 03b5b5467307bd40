/*
 * Checks how byte sizes are worded in two languages, and how an attachment's kind and file name
 * together decide its icon and whether it counts as sound.
 */
import { File, FileHeadphone, FilePlay, FileText } from "lucide-react";
import { expect, test } from "vitest";
import { inArabic } from "../../i18n/arabicDictionary.ts";
import { setTranslation } from "../../i18n/localize.ts";
import { formatByteSize } from "../../model/byteSize.ts";
import { attachmentIcon, isAudioAttachment } from "./attachmentKinds.ts";

test.each([
  [512, "512 B"],
  [1023, "1023 B"],
  [1024, "1.0 KB"],
  [1536, "1.5 KB"],
  [10240, "10 KB"],
  [1024 ** 2, "1.0 MB"],
  [15 * 1024 ** 2, "15 MB"],
  [3 * 1024 ** 5, "3072 TB"],
])("%d bytes read as %s", (bytes, text) => expect(formatByteSize(bytes)).toBe(text));

test("a voice note that ends like a video is sound", () => {
  expect(attachmentIcon("Voice note.webm", "audio")).toBe(FileHeadphone);
  expect(attachmentIcon("film.webm", "any")).toBe(FilePlay);
  expect(attachmentIcon("", "pdf")).toBe(FileText);
  expect(attachmentIcon("notes")).toBe(File);
  expect(isAudioAttachment({ accept: "any", name: "talk.MP3" })).toBe(true);
  expect(isAudioAttachment({ accept: "any", name: "film.webm" })).toBe(false);
  // Without a dot `fileExtension` returns the whole name, "mp3", so only the check for a dot keeps
  // this from counting as sound.
  expect(isAudioAttachment({ accept: "any", name: "mp3" })).toBe(false);
});

test("sizes have Arabic units in Arabic", () => {
  setTranslation(inArabic);
  const sizes = [512, 1536, 15 * 1024 ** 2].map(formatByteSize);
  // The translation is shared by the module, so it is reset before the assertion can fail.
  setTranslation(() => undefined);
  expect(sizes).toEqual(["512 بايت", "1.5 كيلوبايت", "15 ميغابايت"]);
});
