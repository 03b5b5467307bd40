import { apiPath } from "../../api/apiClient.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { DatabaseBlock, Page } from "../../model/records.ts";
import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";
import { type CloudWorkspaceLink, cloudWorkspaceLink } from "../cloudWorkspace.ts";
import { notePublished } from "../sharing/pageFates.ts";
import { buildCalendarFeed, emptyCalendar, findDatabaseInJson, icsContentHash } from "./calendarFeed.ts";

/*
 * Calendars that follow a database. A server that can read the workspace writes them itself. For an encrypted
 * one this device sends each feed again when it changed, and remembers what it sent.
 */

interface SentFeed {
  /** Where the database stood then. */
  pageId: string;
  hash: string;
}

type SentFeeds = Record<string, SentFeed>;

const entryOf = (teamId: string) => `norvi-calendar-feeds:${teamId}`;

const readSentFeeds = (teamId: string) => readLocalRecord(entryOf(teamId)) as SentFeeds;

/** Adds to what is stored by then: another feed may have been sent meanwhile. */
function rememberFeed(teamId: string, blockId: string, feed: SentFeed): void {
  keepLocalEntry(entryOf(teamId), JSON.stringify({ ...readSentFeeds(teamId), [blockId]: feed }));
}

async function sendFeed(
  { api, teamId }: CloudWorkspaceLink,
  pageId: string,
  blockId: string,
  ics?: string,
  quiet?: boolean,
): Promise<string> {
  const path = apiPath`/api/teams/${teamId}/calendar-feeds`;
  const { url } = (await api.post(path, { pageId, blockId, ics }, { quiet })) as { url: string };
  if (ics !== undefined) rememberFeed(teamId, blockId, { pageId, hash: icsContentHash(ics) });
  return url;
}

/** The address of a database's calendar. It fails with a message for the person. */
export async function createCalendarLink(pageId: string, database: DatabaseBlock): Promise<string> {
  const link = cloudWorkspaceLink;
  if (!link) throw new Error("Calendar links need a workspace that syncs to the cloud");
  if (!link.encrypted) return sendFeed(link, pageId, database.id);
  const url = await sendFeed(link, pageId, database.id, buildCalendarFeed(database));
  notePublished([pageId]);
  return url;
}

/** Whether this person has an address of a database's calendar, perhaps made on another device. */
export async function hasCalendarLink(blockId: string): Promise<boolean> {
  const link = cloudWorkspaceLink;
  if (!link?.api.token) return false;
  const path = apiPath`/api/teams/${link.teamId}/calendar-feeds/${blockId}`;
  const { url } = (await link.api.get(path, { quiet: true })) as { url: string | null };
  return url !== null;
}

/** Ends the calendar of a database: its address leads nowhere any more. */
export async function endCalendarLink(blockId: string): Promise<void> {
  const link = cloudWorkspaceLink;
  if (!link) return;
  const { [blockId]: _ended, ...others } = readSentFeeds(link.teamId);
  keepLocalEntry(entryOf(link.teamId), JSON.stringify(others));
  await link.api.request("DELETE", apiPath`/api/teams/${link.teamId}/calendar-feeds/${blockId}`);
}

/** Sends the feeds that changed, one after the other. What fails is sent after the next change or connection. */
export async function refreshCalendarFeeds(link: CloudWorkspaceLink, pages: PageMap): Promise<void> {
  for (const [blockId, sent] of Object.entries(readSentFeeds(link.teamId))) {
    const holds = (page: Page | undefined) => page && findDatabaseInJson(page.blocks, blockId);
    const before = pages[sent.pageId];
    const page = holds(before) ? before : Object.values(pages).find(holds);
    const database = holds(page) || null;
    // Deleted or behind the notes password it keeps its address and loses what is in it. It may come back.
    const isHidden = !database || indexDatabases(pages).get(blockId)?.isLocked;
    const ics = isHidden ? emptyCalendar() : buildCalendarFeed(database);
    const pageId = page?.id ?? sent.pageId;
    if (pageId === sent.pageId && icsContentHash(ics) === sent.hash) continue;
    await sendFeed(link, pageId, blockId, ics, true).catch(() => {});
  }
}

const calmBeforeRefresh = 5000;
let refresh: ReturnType<typeof setTimeout> | undefined;

/** To be called when a workspace opens, after every change of it, and once there is a connection again. */
export function scheduleCalendarFeedRefresh(pages: PageMap): void {
  const link = cloudWorkspaceLink;
  if (!link?.encrypted) return;
  clearTimeout(refresh);
  refresh = setTimeout(() => void refreshCalendarFeeds(link, pages), calmBeforeRefresh);
}
