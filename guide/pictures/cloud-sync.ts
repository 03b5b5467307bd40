/*
 * Turns on cloud sync with a notes password, reads the notes in a second session, and locks and
 * unlocks one page. The password set in the first walk is the one typed in the other two, so all
 * of them take it from the same constant.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { encryptsNotes, notesPassword } from "./encryptsNotes.ts";

export const walk: Walk = {
  "Turn it on": async (reader) => {
    await encryptsNotes(reader);
    const code = reader.control("Backup code");
    await reader.picture("backup-code", {
      of: [reader.tab.getByRole("dialog")],
      margin: 10,
      marks: [["within", code]],
    });
    await reader.clicks("I saved it");
    await reader.sees("Synced to your cloud");
  },

  "Read your notes on another device": async (reader) => {
    const other = await reader.meanwhile("sara");
    await other.control("Notes password").fill(notesPassword);
    await other.clicks("Unlock");
    await other.sees("Synced to your cloud");
    await other.tab.context().close();
  },

  "Hide a page": async (reader) => {
    await reader.entry(reader.says("Archive")).click();
    await reader.sees(reader.tab.locator(".breadcrumbs").getByText(reader.says("Archive")));
    await reader.clicks("Page");
    await reader.clicks("Password lock");
    // A sentence of the page shows its state: hidden while locked, seen once unlocked.
    const text = reader.tab.getByText(reader.says("Finished work can rest here."));
    await text.waitFor({ state: "hidden" });
    await reader.clicks("Unlock");
    await reader.control("Notes password").fill(notesPassword);
    // The button on the page has the same name, so this one is looked for inside the dialog.
    await reader.clicks("Unlock", reader.tab.getByRole("dialog"));
    await reader.sees(text);
    await reader.clicks("Lock now");
    await text.waitFor({ state: "hidden" });
  },
};
