import { readModuleConfig } from "../../database/engine/modules/readModuleConfig.ts";
import { innerLists, mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { createPageRecord } from "../../model/constructors.ts";
import { mapShared } from "../../model/mapShared.ts";
import { coverBackground } from "../../model/media/coverBackground.ts";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { AddonBlock, Block, MediaRef, Page } from "../../model/records.ts";
import { BuildError } from "./tool.ts";

const graphemes = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** Names with one key mean the same: models write them in their own case, or as a cell of a printed table. */
export const nameKey = (name: string): string =>
  name
    .replace(/\r\n|\r|\n/g, " ")
    .replaceAll("\\|", "|")
    .trim()
    .toLowerCase();
export const sameName = (a: string, b: string): boolean => nameKey(a) === nameKey(b);

export const cutSnippet = (text: string, limit = 60): string =>
  text.length > limit ? `${text.slice(0, limit)}…` : text;
/** Names a line in messages and summaries. */
export const quoteSnippet = (text: string, limit?: number): string => `“${cutSnippet(text, limit)}”`;

/** An emoji at the start of a title becomes the icon, unless there is one or nothing else would be left. */
export function splitLeadingEmoji(title: string, icon = ""): { title: string; icon: string } {
  const whole = title.trim();
  const [first] = graphemes.segment(whole);
  const rest = whole.slice(first?.segment.length).trim();
  if (!first || !rest || !/\p{Extended_Pictographic}/u.test(first.segment)) return { title: whole, icon };
  return { title: rest, icon: icon || first.segment };
}

/** The caller links the page from its parent. */
export function createToolPage(
  title: string,
  icon: string | undefined,
  parentId: string | null,
  blocks: Page["blocks"],
): Page {
  const named = splitLeadingEmoji(title, icon);
  return createPageRecord(named.title, named.icon, parentId, blocks);
}

/** Each block before what is in it, columns too. The pages of database rows are pages of their own. */
export function walkBlocks(blocks: readonly Block[], visit: (block: Block) => void): void {
  for (const block of blocks) {
    visit(block);
    if (block.type !== "database") for (const list of innerLists(block)) walkBlocks(list, visit);
  }
}

/** Changes a list and then the lists inside what that left, so that blocks can go, come or move at any depth. */
export function mapBlockLists(blocks: Block[], change: (blocks: Block[]) => Block[]): Block[] {
  return mapShared(change(blocks), (block) =>
    block.type === "database" ? block : mapInnerLists(block, (list) => mapBlockLists(list, change)),
  );
}

export interface RowLook {
  icon?: string;
  cover?: MediaRef | "";
}

/** The icon and cover that a tool gives a row or page under `_icon` and `_cover`; an empty text takes them away. */
export function parseRowIconCover(record: Readonly<Record<string, unknown>>): RowLook {
  const { _icon: icon, _cover: cover } = record;
  const look: RowLook = {};
  if (icon !== undefined) {
    if (typeof icon !== "string" || [...graphemes.segment(icon)].length > 1)
      throw new BuildError(`_icon must be one emoji, not ${JSON.stringify(icon)}.`);
    look.icon = icon;
  }
  if (cover !== undefined) {
    if (
      cover !== "" &&
      !isPictureRef(cover) &&
      // A gradient that holds more than colours would not be shown; it could name an address.
      !(typeof cover === "string" && cover.startsWith("linear-gradient(") && coverBackground(cover))
    )
      throw new BuildError(
        `_cover must be an https link to a PNG, JPEG, WebP or GIF image, not ${JSON.stringify(String(cover).slice(0, 80))}.`,
      );
    look.cover = cover as MediaRef | "";
  }
  return look;
}

/** Whether a block is a dashboard tile. */
export const isModuleBlock = (block: Block): block is AddonBlock =>
  block.type === "addon" && block.addon === "modules" && block.kind === "module";

/** The database that a tile reads first. */
export function moduleSourceDatabase({ data }: AddonBlock): string | undefined {
  const source = readModuleConfig(data)?.source;
  if (source?.kind === "database") return source.databaseId;
  return source?.kind === "databases" ? source.items[0]?.databaseId : undefined;
}
