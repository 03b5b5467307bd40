/*
 * Tries the actions in a page's menu: version history, lock, export, print, share and publish. A
 * small helper opens the menu and picks the action, and the steps then follow the dialog or file
 * that comes of it. The lock, the shared link and the published site are taken back before their
 * steps end.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";

const opens = async (reader: Reader, action: string) => {
  await reader.clicks("Page");
  await reader.clicks(action);
};

export const walk: Walk = {
  "Bring back an earlier version": async (reader) => {
    const { tab } = reader;
    await reader.entry(reader.says("Archive")).click();
    const text = tab.locator(".page-document").getByText(reader.says("Finished work can rest here."));
    await text.click();
    // With everything selected, the typed text replaces the old text instead of joining it.
    await reader.presses("Control+a");
    await reader.writes(reader.own("Nothing is here.", "لا شيء هنا."));
    // Without this wait, the check after the restore could pass on text that had never left.
    await text.waitFor({ state: "hidden" });
    await opens(reader, "Version history");
    // The last version in the list is expected to hold the text from before the edit, which the
    // check in the dialog confirms.
    const version = tab.getByRole("option").last();
    await version.click();
    const dialog = tab.getByRole("dialog");
    await reader.sees(dialog.getByText(reader.says("Finished work can rest here.")));
    await reader.picture("history", {
      of: [dialog],
      size: [640, 180],
      marks: [["within", version]],
    });
    await reader.clicks("Restore this version");
    await reader.sees(text);
    // A restore can be undone like an edit, so the old text has to disappear once more.
    await reader.presses("Control+z");
    await text.waitFor({ state: "hidden" });
  },

  "Lock a page": async (reader) => {
    await opens(reader, "Lock page");
    await reader.presses("Escape");
    await reader.clicks("Locked");
    await reader.control("Locked").waitFor({ state: "hidden" });
  },

  "Save or print it": async (reader) => {
    // Begins to wait before the action, since the download could otherwise start unnoticed.
    const saved = reader.tab.waitForEvent("download");
    await opens(reader, "Export as Markdown");
    if (!(await saved).suggestedFilename().endsWith(".md")) throw new Error("No Markdown file was saved");
    // The browser's print dialog lies outside the page and cannot be checked from here. This puts
    // a function in its place that leaves a mark on the body, and it has to be there before the
    // action runs.
    await reader.tab.evaluate(() => {
      window.print = () => document.body.setAttribute("data-printed", "");
    });
    await opens(reader, "Print or save as PDF");
    await reader.tab.locator("[data-printed]").waitFor();
  },

  "Share one page": async (reader) => {
    await opens(reader, "Share");
    await reader.clicks("Create link");
    await reader.clicks("Stop sharing");
    await reader.sees("Create link");
    await reader.presses("Escape");
  },

  "Publish to the web": async (reader) => {
    await reader.shareWorkspace("Workshop", "الورشة");
    await reader.presses("Control+n");
    await reader.writes(reader.own("Opening hours", "أوقات العمل"));
    await opens(reader, "Publish to web");
    await reader.control("Address").fill("opening-hours");
    await reader.picture("publish", { of: [reader.tab.getByRole("dialog")], margin: 10 });
    await reader.clicks("Publish");
    // This button appears once the site is out, so it serves as proof of publishing.
    await reader.sees("Update site");
    await reader.clicks("Copy link");
    await reader.clicks("Unpublish");
    await reader.control("Unpublish").waitFor({ state: "hidden" });
  },
};
