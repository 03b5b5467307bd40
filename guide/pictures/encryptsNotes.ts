import type { Reader } from "../../scripts/guide/Reader.ts";

export const notesPassword = "only-one-person-knows-this";

/** Turns on cloud sync with a notes password, up to the backup code. */
export async function encryptsNotes(reader: Reader): Promise<void> {
  await reader.clicks("Settings");
  await reader.clicks("Cloud sync & storage");
  await reader.clicks("Turn on cloud sync");
  await reader.sees("Your notes on every device");
  await reader.clicks("Turn on cloud sync");
  await reader.clicks("Choose notes password");
  await reader.control("New notes password").fill(notesPassword);
  await reader.control("Repeat the password").fill(notesPassword);
  await reader.clicks("Set password");
}
