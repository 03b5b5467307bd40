import type { Block, BlockType, CodeBlock, TextBlock } from "../records.ts";
import type { BlockKind, BlockOf, Surroundings } from "./blockKind.ts";
import { columnsKind } from "./columnsKind.ts";
import { databaseKind, viewKind } from "./databaseKind.ts";
import { embedKind, fileKind, imageKind } from "./mediaKinds.ts";
import {
  addonKind,
  breadcrumbKind,
  buttonKind,
  dividerKind,
  equationKind,
  pageLinkKind,
  tocKind,
} from "./otherKinds.ts";
import { tableKind } from "./tableKind.ts";
import { textKinds } from "./textKinds.ts";

/** Every kind of block. A new one begins here: the compiler then asks for all that it needs. */
export const blockKinds: { readonly [Type in BlockType]: BlockKind<BlockOf<Type>> } = {
  ...textKinds,
  divider: dividerKind,
  toc: tocKind,
  breadcrumb: breadcrumbKind,
  page: pageLinkKind,
  image: imageKind,
  embed: embedKind,
  file: fileKind,
  equation: equationKind,
  table: tableKind,
  button: buttonKind,
  columns: columnsKind,
  database: databaseKind,
  view: viewKind,
  addon: addonKind,
};

export const isKnownKind = (type: string): type is BlockType => Object.hasOwn(blockKinds, type);

/** What is known of a block's kind. Those of later versions are shown as texts, and keep all that they hold. */
export function kindOf(block: Pick<Block, "type">): BlockKind {
  return isKnownKind(block.type) ? (blockKinds[block.type] as BlockKind) : blockKinds.paragraph;
}

/** Whether a block's content is one text. */
export const isTextBlock = (block: Block): block is TextBlock => kindOf(block).holdsText;

/** Whether a block's text may hold marks, links and mentions. */
export const isMarkedText = (block: Block): block is Exclude<TextBlock, CodeBlock> =>
  isTextBlock(block) && !kindOf(block).isVerbatim;

/** Whether a kind may stand in a list with these around it. */
export const mayStandIn = (kind: Pick<Block, "type">, around: readonly Surroundings[]): boolean =>
  !kindOf(kind).staysOutOf.some((place) => around.includes(place));
