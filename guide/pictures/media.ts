/*
 * Puts media on pages: an image with a caption, a web address that turns into a bookmark, and a
 * PDF in a shared workspace. The first and last steps begin a page of their own and choose a block
 * on it, while the middle one goes on at the end of the page that the first left open.
 */
import { resolve } from "node:path";
import type { Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, choosesBlock } from "./newPage.ts";

/**
 * Resolved from the folder of this module, so the walk can be started from any working directory.
 */
const bay = resolve(
  import.meta.dirname,
  "../../public/assets/covers/met-435872-the-gulf-of-marseille-seen-from-lestaque.webp",
);

export const walk: Walk = {
  "Add a picture": async (reader) => {
    await beginPage(reader, reader.own("Trip to the coast", "رحلة إلى الساحل"));
    await choosesBlock(reader, "Image");
    // The wait starts before the click and is awaited after it. Awaiting it here would hang, as
    // nothing has opened the chooser yet, and starting it later could miss the event.
    const chooser = reader.tab.waitForEvent("filechooser");
    await reader.clicks("Choose image");
    await (await chooser).setFiles(bay);
    const picture = reader.tab.locator(".image-block");
    await picture.hover();
    await picture.getByRole("slider").fill("75");
    await reader.control("Add a caption…").click();
    await reader.writes(reader.own("The bay in the morning", "الخليج صباحاً"));
    const tools = picture.getByRole("toolbar");
    await reader.picture("picture", {
      of: [picture],
      margin: 12,
      marks: [
        ["before", tools],
        ["before", picture.locator("textarea")],
      ],
    });
  },

  "Show something from the web": async (reader) => {
    await reader.tab.locator(".page-document .end-cap").click();
    await choosesBlock(reader, "Embed");
    await reader.writes("https://example.org/coast/timetable");
    await reader.presses("Enter");
    await reader.sees(reader.tab.locator(".bookmark").getByText("example.org", { exact: true }));
  },

  "Attach a file": async (reader) => {
    await reader.shareWorkspace("Workshop", "الورشة");
    await beginPage(reader, reader.own("Kitchen", "المطبخ"));
    await choosesBlock(reader, "File");
    const name = reader.own("drawings.pdf", "الرسومات.pdf");
    const chooser = reader.tab.waitForEvent("filechooser");
    await reader.clicks("Choose file");
    // This file exists only in memory: 240,000 bytes, filled by repeating the 9 bytes of a PDF's
    // first line.
    await (await chooser).setFiles({
      name,
      mimeType: "application/pdf",
      buffer: Buffer.alloc(240_000, "%PDF-1.7\n"),
    });
    await reader.sees(reader.tab.locator(".file-block").getByText(name));
    await reader.sees(reader.control("Download"));
  },
};
