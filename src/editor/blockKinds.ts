import type { Block, BlockType, TextBlock, TextBlockType } from "../model/records.ts";

const textBlockKinds: Record<TextBlockType, true> = {
  paragraph: true,
  heading1: true,
  heading2: true,
  heading3: true,
  quote: true,
  bulleted: true,
  numbered: true,
  todo: true,
  toggle: true,
  callout: true,
  code: true,
};

/** The kinds without `content`. */
const nonTextBlockKinds: Record<Exclude<BlockType, TextBlockType>, true> = {
  addon: true,
  divider: true,
  database: true,
  view: true,
  image: true,
  page: true,
  embed: true,
  columns: true,
  table: true,
  toc: true,
  file: true,
  equation: true,
  breadcrumb: true,
  button: true,
};

export function isTextBlock(block: Block): block is TextBlock {
  return !Object.hasOwn(nonTextBlockKinds, block.type);
}

export function isTextKind(kind: string): kind is TextBlockType {
  return Object.hasOwn(textBlockKinds, kind);
}

/** Kinds whose Enter makes another item of the same kind. */
export const listContinuationKinds: readonly BlockType[] = ["todo", "bulleted", "numbered"];

/** Kinds that are dragged by their whole frame. */
export const dragWholeKinds: readonly BlockType[] = ["page", "divider", "file", "toc", "breadcrumb"];
