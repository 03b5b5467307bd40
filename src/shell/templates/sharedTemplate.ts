import { forOthers } from "../../model/addonMemory.ts";
import { innerLists, mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { isBlock } from "../../model/blocks/foreignBlocks.ts";
import { withoutNamesLeftBehind } from "../../model/lockedNames.ts";
import { mapJsonStrings } from "../../model/media/jsonStrings.ts";
import { lookOf } from "../../model/pageLook.ts";
import type { Block, Column, DatabaseBlock, Page, Row, Workspace } from "../../model/records.ts";
import { dateMentionToken, splitMentionChips } from "../../model/text/mentionChips.ts";

/** A template as it travels between people. */
export interface TemplateShare {
  page: Page;
  sharedBy: string;
}

/** Chips that lead into the sharer's workspace become their labels; dates stay, without whose reminder it is. */
function chipsForOthers(text: string): string {
  if (!text.includes("@[")) return text;
  return splitMentionChips(text)
    .map(({ text: token, chip }) => {
      if (!chip) return token;
      if (chip.kind === "remind") return `@[remind:${chip.at}]`;
      if (chip.kind === "date") return dateMentionToken({ ...chip.value, owner: undefined });
      const label = /\|([^\]]*)\]$/.exec(token)?.[1];
      return label === undefined ? token : label;
    })
    .join("");
}

/** Who wrote a row and who is named in it stay behind, as does what is written behind the notes password. */
function rowForOthers(row: Row, people: readonly Column[]): Row {
  const { comments, createdBy, updatedBy, passwordLocked, blocks, ...rest } = row;
  const cells = { ...row.cells };
  for (const { id } of people) delete cells[id];
  return { ...rest, cells, ...(blocks && !passwordLocked && { blocks: blocksForOthers(blocks) }) };
}

function databaseForOthers(database: DatabaseBlock): DatabaseBlock {
  const people = database.columns.filter(({ type }) => type === "person");
  const change = (row: Row) => rowForOthers(row, people);
  const { rows, templates } = database;
  return { ...database, rows: rows.map(change), ...(templates && { templates: templates.map(change) }) };
}

/** Blocks without links to pages that others do not have. */
function blocksForOthers(blocks: Block[]): Block[] {
  const kept = blocks.filter((block) => block.type !== "page");
  const changed = kept.map((block) => {
    if (block.type === "database") return databaseForOthers(block);
    if (block.type === "addon") return forOthers(block);
    return innerLists(block).length > 0 ? mapInnerLists(block, blocksForOthers) : block;
  });
  const isSame = changed.length === blocks.length && changed.every((block, index) => block === blocks[index]);
  return isSame ? blocks : changed;
}

/** The copy that others may have: content and look, without comments, locks, people, other pages and locked names. */
export function toSharedTemplate(template: Page, notes: Pick<Workspace, "pages" | "trash">): Page {
  const [page = template] = withoutNamesLeftBehind([template], notes);
  const { id, title, icon, createdAt, updatedAt } = page;
  const shared: Page = {
    id,
    parentId: null,
    title,
    icon,
    ...lookOf(page),
    template: true,
    blocks: blocksForOthers(page.blocks),
    createdAt,
    updatedAt,
  };
  return mapJsonStrings(shared, chipsForOthers);
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

/** Takes only a whole page out of what a stranger shared; null when it is none. */
export function readTemplateShare(answer: unknown): TemplateShare | null {
  if (!isObject(answer) || !isObject(answer.page)) return null;
  const { title, icon, blocks } = answer.page;
  if (typeof title !== "string" || !Array.isArray(blocks) || !blocks.every(isBlock)) return null;
  const now = Date.now();
  return {
    sharedBy: typeof answer.sharedBy === "string" ? answer.sharedBy : "",
    page: {
      id: "",
      parentId: null,
      title,
      icon: typeof icon === "string" ? icon : "",
      ...lookOf(answer.page),
      template: true,
      blocks,
      createdAt: now,
      updatedAt: now,
    },
  };
}
