import { newId } from "../../model/ids.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";

export interface PastedText {
  type:
    | "paragraph"
    | "heading1"
    | "heading2"
    | "heading3"
    | "todo"
    | "bulleted"
    | "numbered"
    | "quote"
    | "code"
    | "toggle";
  content: string;
  checked?: boolean;
  language?: string;
  children?: PastedBlock[];
}
interface PastedTable {
  type: "table";
  /** Plain texts; all rows are equally long. */
  rows: string[][];
  headerRow: boolean;
}
export interface PastedImage {
  type: "image";
  /** A data URL or a web address. */
  src: string;
  alt: string;
  caption: string;
}

/** What the parsers make of a clipboard, before it becomes records with ids. */
export type PastedBlock = PastedText | PastedTable | PastedImage | { type: "divider" };

export const isPastedText = (block: PastedBlock): block is PastedText => "content" in block;

function imageName(src: string): string {
  if (/^data:/i.test(src)) return "Pasted image";
  const path = src.split(/[?#]/)[0] ?? "";
  return path.slice(path.lastIndexOf("/") + 1) || "Image";
}

/** A pasted block as a record with fresh ids, its children too. */
export function blockFromParsed(pasted: PastedBlock): Block {
  switch (pasted.type) {
    case "divider":
      return { id: newId("divider"), type: "divider" };
    case "table":
      return { id: newId("table"), type: "table", rows: pasted.rows, headerRow: pasted.headerRow };
    case "image":
      return {
        id: newId("image"),
        type: "image",
        dataUrl: pasted.src,
        fileName: imageName(pasted.src),
        caption: pasted.caption,
        alt: pasted.alt,
        width: 100,
        alignment: "center",
      };
  }
  const children = pasted.children?.map(blockFromParsed) ?? [];
  const block = createBlock(pasted.type, pasted.content);
  if (block.type === "todo") block.checked = pasted.checked ?? false;
  if (block.type === "code" && pasted.language) block.language = pasted.language;
  if (block.type === "toggle") block.open = false;
  if (children.length > 0) block.children = children;
  return block;
}
