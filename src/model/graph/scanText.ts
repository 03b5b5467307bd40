import type { Block, DatabaseBlock, Page, Row } from "../records.ts";
import { mentionChipPattern } from "../text/mentionChips.ts";

/** What texts mention. Whatever is mentioned twice stands here twice. */
export interface Mentions {
  /** Ids. */
  pages: string[];
  records: string[];
  people: { id: string; name: string }[];
  /** "YYYY-MM-DD" */
  dates: string[];
  /** The hosts of web addresses. */
  sites: string[];
}

/** What the blocks of a page or row lead to. */
export interface ScanBag {
  mentions: Mentions;
  databases: DatabaseBlock[];
  /** The pages to which blocks link. */
  linkedPages: string[];
}

export const emptyBag = (): ScanBag => ({
  mentions: { pages: [], records: [], people: [], dates: [], sites: [] },
  databases: [],
  linkedPages: [],
});

const webAddress = /\bhttps?:\/\/([^\s/<>"'?#)\]]*)[^\s<>"')\]]*/gi;

/** Adds what a text mentions. */
export function scanMentions(text: string | undefined, mentions: Mentions): void {
  if (!text) return;
  if (text.includes("@[")) {
    for (const [, kind, value = "", label = ""] of text.matchAll(mentionChipPattern)) {
      if (kind === "page") mentions.pages.push(value);
      else if (kind === "row") mentions.records.push(value);
      else if (kind === "date") mentions.dates.push(value.slice(0, 10));
      else if (kind === "user") mentions.people.push({ id: value.split(".", 1)[0] ?? "", name: label });
    }
  }
  if (text.includes("://")) {
    for (const [, host = ""] of text.matchAll(webAddress)) {
      // Before an "@" stand names and passwords.
      const site = host
        .slice(host.lastIndexOf("@") + 1)
        .toLowerCase()
        .replace(/^www\./, "");
      if (site.includes(".")) mentions.sites.push(site);
    }
  }
}

/** Visits blocks and those inside them, a block before what it holds; the rows of databases are not looked into. */
function walkBlocks(blocks: readonly Block[] | undefined, visit: (block: Block) => void): void {
  for (const block of blocks ?? []) {
    visit(block);
    if (block.type === "columns") for (const column of block.columns) walkBlocks(column.blocks, visit);
    else walkBlocks(block.children, visit);
  }
}

function textsOf(block: Block): readonly (string | undefined)[] {
  switch (block.type) {
    case "database":
      return [block.title];
    case "table":
      return block.rows.flat();
    case "embed":
      return [block.url, block.caption];
    case "image":
      return [block.caption];
    case "addon":
      return [block.text];
    default:
      return "content" in block ? [block.content] : [];
  }
}

/** Adds what blocks mention and link to, and the databases among them. */
export function collectBlockLinks(blocks: readonly Block[] | undefined, bag: ScanBag): void {
  walkBlocks(blocks, (block) => {
    if (block.type === "page" && block.pageId) bag.linkedPages.push(block.pageId);
    if (block.type === "database") bag.databases.push(block);
    for (const text of textsOf(block)) scanMentions(text, bag.mentions);
  });
}

export function scanRowCells(row: Row, mentions: Mentions): void {
  for (const value of Object.values(row.cells)) if (typeof value === "string") scanMentions(value, mentions);
}

const knownBags = new WeakMap<Page | Row, ScanBag>();
/** Most rows mention nothing. */
const nothing = emptyBag();

/** What a page or the row of a database leads to; only edited ones are read again. */
export function bagOf(record: Page | Row): ScanBag {
  const known = knownBags.get(record);
  if (known) return known;
  const bag = emptyBag();
  collectBlockLinks(record.blocks, bag);
  if ("cells" in record) scanRowCells(record, bag.mentions);
  else for (const { text } of record.comments ?? []) scanMentions(text, bag.mentions);
  const { mentions, databases, linkedPages } = bag;
  const isEmpty = [...Object.values(mentions), databases, linkedPages].every(({ length }) => length === 0);
  knownBags.set(record, isEmpty ? nothing : bag);
  return isEmpty ? nothing : bag;
}
