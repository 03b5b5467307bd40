/*
 * Turns a line that is nothing but a link, a picture or an address into the block for its target.
 * `page.resolve` splits the cases: a path is looked up among what the import holds, while null
 * means a web address, another scheme or a place on the page. Where no block can be made, the
 * words stay as a paragraph, and a path that the download did not hold is noted as missing.
 */
import type { EmbedBlock, ImageBlock, ParagraphBlock } from "../../../../model/records.ts";
import { baseName } from "../../fileNames.ts";
import { decodeUriSafe } from "../notionPaths.ts";
import { wholeLineLink } from "../text/markdownLinks.ts";
import { plainNotionText } from "../text/plainText.ts";
import type { BlockRule, PageReader } from "./pageReader.ts";

function webPicture(address: string, label: string, { context }: PageReader): ImageBlock | null {
  if (!/^https:/i.test(address)) return null;
  return {
    id: context.newImportId("image"),
    type: "image",
    dataUrl: address,
    fileName: decodeUriSafe(baseName(address.replace(/\?.*/s, ""))),
    caption: "",
    alt: plainNotionText(label),
    width: 100,
    alignment: "center",
  };
}

/**
 * The list is empty when no text is left after the markup is cleaned, so a rule can still return
 * it and move on.
 */
const paragraph = (text: string, page: PageReader) =>
  page.textBlocks<ParagraphBlock>(text, { type: "paragraph" });

/** A picture on a line of its own; other files can stand there, too. */
export const pictureRule: BlockRule = (text, at, _within, page) => {
  const link = text.startsWith("!") ? wholeLineLink(text) : null;
  if (!link) return null;
  const { label, target } = link;
  const path = page.resolve(target);
  const block =
    path === null
      ? webPicture(target, label, page)
      : (page.context.pictureBlockFor(path, label) ?? page.context.fileBlockFor(path));
  if (block) return { blocks: [block], next: at + 1 };
  page.noteIfMissing(path, target);
  // What is no file keeps its address in the text.
  const words = path === null ? text : label || decodeUriSafe(baseName(target));
  // A missing `![Hills](hills.png)` leaves "Hills"; without a label, the decoded file name is
  // left.
  return { blocks: paragraph(words, page), next: at + 1 };
};

/** A link on a line of its own becomes what it leads to: a page, a database, a file or a website. */
export const linkRule: BlockRule = (text, at, _within, page) => {
  const link = text.startsWith("[") ? wholeLineLink(text) : null;
  if (!link) return null;
  const { context } = page;
  const { label, target } = link;
  const next = at + 1;
  const path = page.resolve(target);

  // The target goes along with the path because `path` is null for web addresses.
  const pageId = context.pageIdForLink(path, target);
  if (pageId) return { blocks: [{ id: context.newImportId("page-link"), type: "page", pageId }], next };
  // A row gets no block of its own: the whole line stays text, and `inlineText` looks the link up
  // again to make a mention chip for the row.
  if (context.rowIdForLink(path, target)) return { blocks: paragraph(text, page), next };
  if (path !== null) {
    // The first store that knows the path wins; a label matters only to pictures.
    const block =
      context.databaseBlockFor(path) ?? context.fileBlockFor(path) ?? context.pictureBlockFor(path, label);
    if (block) return { blocks: [block], next };
    page.noteIfMissing(path, target);
    return { blocks: paragraph(label, page), next };
  }
  // What is left here has no path. A `mailto:` link, for one, keeps its full Markdown, so the
  // address is not lost.
  if (!/^https?:\/\//i.test(target)) return { blocks: paragraph(text, page), next };
  const caption = page.inlineText(label);
  // A label that merely repeats the address gives no caption.
  return { blocks: [embed(target, caption === target ? "" : caption, page)], next };
};

const embed = (url: string, caption: string, { context }: PageReader): EmbedBlock => ({
  id: context.newImportId("embed"),
  type: "embed",
  url,
  caption,
});

/**
 * Takes the line only when the address is all of it. `otherBlockStart` in the text rules knows the
 * same pattern, which lets an address directly below a text begin its own block.
 */
export const addressRule: BlockRule = (text, at, _within, page) =>
  /^https?:\/\/\S+$/.test(text) ? { blocks: [embed(text, "", page)], next: at + 1 } : null;
