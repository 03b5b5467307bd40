import type { Block, BlockType, TextBlock, TextBlockType } from "../model/records.ts";

export const nonTextBlockKinds: readonly BlockType[] = [
  "addon",
  "divider",
  "database",
  "view",
  "image",
  "page",
  "embed",
  "columns",
  "table",
  "toc",
  "file",
  "equation",
  "breadcrumb",
  "button",
];

export function isTextBlock(block: Block): block is TextBlock {
  return !nonTextBlockKinds.includes(block.type);
}

export function isTextKind(kind: string): kind is TextBlockType {
  return [
    "paragraph",
    "heading1",
    "heading2",
    "heading3",
    "quote",
    "bulleted",
    "numbered",
    "todo",
    "toggle",
    "callout",
    "code",
  ].includes(kind);
}

/** Kinds whose Enter makes another item of the same kind. */
export const listContinuationKinds: readonly BlockType[] = ["todo", "bulleted", "numbered"];

/** Kinds that are dragged by their whole frame. */
export const dragWholeKinds: readonly BlockType[] = ["page", "divider", "file", "toc", "breadcrumb"];
