import { databasesIn, rowTitle, titleText } from "../../../model/databaseIndex.ts";
import {
  dateValueLabel,
  formatDateValue,
  localZone,
  parseDateValue,
  parseLocalDateTime,
  reminderTime,
} from "../../../model/dateValues.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { pagesWhere } from "../../../model/pagesWhere.ts";
import type { Block, DatabaseBlock, Page } from "../../../model/records.ts";
import {
  chipsToLabels,
  lastingLabel,
  type ParsedMentionChip,
  splitMentionChips,
} from "../../../model/text/mentionChips.ts";

/** A moment at which the person wants to be told about something written in a workspace. */
export interface ReminderEntry {
  /** Names the place and the time: a reminder moved to another time is a new one and fires again. */
  key: string;
  /** Reminders of add-ons may belong to no page. */
  pageId?: string;
  blockId?: string;
  databaseId?: string;
  rowId?: string;
  due: number;
  /** What it is about. */
  snippet: string;
  pageTitle: string;
  /** A heading of its own, for reminders of add-ons, and what they call the place. */
  title?: string;
  place?: string;
}

const snippetLength = 140;

/** The row whose page or cells are being read; nothing on the page itself. */
interface RowPlace {
  databaseId?: string;
  rowId?: string;
  title?: string;
}

interface WrittenReminder {
  /** As written, so that another time gives another key. */
  at: string;
  due: Date;
  owner: string;
}

function reminderOfChip(chip: ParsedMentionChip | null): WrittenReminder | null {
  if (chip?.kind === "remind") return { at: chip.at, due: parseLocalDateTime(chip.at), owner: chip.owner };
  const due = chip?.kind === "date" && reminderTime(chip.value);
  return due ? { at: formatDateValue(chip.value), due, owner: chip.value.owner ?? "" } : null;
}

/** Pages never change in place, so a page is read again only after an edit, and in another time zone. */
const knownReminders = new WeakMap<Page, { reader: string; entries: ReminderEntry[] }>();

/** A template says what its page says. */
const pagesWithReminders = pagesWhere((page) => !page.template && remindersOfPage(page).length > 0);

/** The reminders of a workspace that concern one person: those without an owner and their own. */
export function collectReminders(pages: PageMap, userId = ""): ReminderEntry[] {
  const reader = `${userId} ${localZone()}`;
  return pagesWithReminders(pages).flatMap((page) => {
    const known = knownReminders.get(page);
    if (known?.reader === reader) return known.entries;
    const entries = remindersOfPage(page, userId);
    knownReminders.set(page, { reader, entries });
    return entries;
  });
}

/** Those of one person, or of everybody. */
function remindersOfPage(page: Page, userId?: string): ReminderEntry[] {
  const found: ReminderEntry[] = [];
  const isForReader = (owner: string) => userId === undefined || owner === "" || owner === userId;
  const titleAt = (row: RowPlace) => row.title || page.title || "Untitled";

  const readText = (content: string, blockId: string, { databaseId, rowId, title }: RowPlace) => {
    if (!content.includes("@[remind:") && !content.includes("|r=")) return;
    for (const { text, chip } of splitMentionChips(content)) {
      const reminder = reminderOfChip(chip);
      if (!reminder || !isForReader(reminder.owner)) continue;
      found.push({
        key: [page.id, rowId ?? "", blockId, reminder.at].join(":"),
        pageId: page.id,
        blockId,
        ...(databaseId && { databaseId }),
        ...(rowId && { rowId }),
        due: reminder.due.getTime(),
        snippet: beginning(chipsToLabels(content.replace(text, ""), lastingLabel)),
        pageTitle: titleAt({ title }),
      });
    }
  };

  const readCells = (database: DatabaseBlock, row: DatabaseBlock["rows"][number], place: RowPlace) => {
    for (const column of database.columns) {
      const cell = column.type === "date" && row.cells[column.id];
      const value = typeof cell === "string" ? parseDateValue(cell) : null;
      const due = value && reminderTime(value);
      if (!due || !isForReader(value.owner ?? "")) continue;
      found.push({
        key: [page.id, row.id, database.id, column.id, formatDateValue(value)].join(":"),
        pageId: page.id,
        blockId: database.id,
        databaseId: database.id,
        rowId: row.id,
        due: due.getTime(),
        snippet: `${column.name || "Date"}: ${dateValueLabel(value, false)}`,
        pageTitle: titleAt(place),
      });
    }
  };

  const walk = (blocks: readonly Block[], place: RowPlace) => {
    for (const block of blocks) {
      if ("content" in block) readText(block.content, block.id, place);
      if (block.children) walk(block.children, place);
      if (block.type === "columns") for (const column of block.columns) walk(column.blocks, place);
      if (block.type !== "database") continue;
      for (const row of block.rows) {
        const title = titleText(block, row);
        const rowPlace = { databaseId: block.id, rowId: row.id, title };
        walk(row.blocks ?? [], rowPlace);
        readCells(block, row, rowPlace);
      }
    }
  };
  walk(page.blocks, {});
  return found;
}

/** The first characters of a text, never half of one. */
function beginning(text: string): string {
  return text.slice(0, snippetLength).replace(/[\uD800-\uDBFF]$/, "");
}

/** The title of a database row, or null when it is not on the page any more. */
export function rowTitleOf(
  pages: PageMap,
  { pageId, databaseId, rowId }: { pageId: string; databaseId?: string; rowId: string },
): string | null {
  const database = databasesIn(pages[pageId]?.blocks ?? []).find(({ id }) => id === databaseId);
  const row = database?.rows.find(({ id }) => id === rowId);
  return database && row ? rowTitle(database, row) : null;
}
