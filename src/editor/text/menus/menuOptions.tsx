/*
 * Builds the options of the inline menu from what was typed: people, days, reminders, pages and
 * records. Nothing is inserted here; each option carries a pick function that answers with a
 * token, or with a word for the step to take instead. People, days and reminders are filtered by
 * matches, pages and records by foldedText. Each builder returns the options of a section
 * together, which the captions of the list rely on.
 */
import { AlarmClock, Calendar, CalendarClock, CalendarDays, FilePlus } from "lucide-react";
import type { ReactNode } from "react";
import { localize } from "../../../i18n/localize.ts";
import { type DatabaseEntry, rowTitle } from "../../../model/databaseIndex.ts";
import { formatLocalDateTime } from "../../../model/dateValues.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { currentUserId, getPeople, personAvatar } from "../../../model/people.ts";
import type { Page } from "../../../model/records.ts";
import { foldedText } from "../../../model/searchFolding.ts";
import {
  dateMentionToken,
  dayMentionToken,
  pageMentionToken,
  rowMentionToken,
  userMentionToken,
} from "../../../model/text/mentionChips.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { Avatar } from "../../../ui/Avatar.tsx";

/** What choosing an option inserts, or what it opens instead. */
type MenuPick = { token: string } | "picker" | "picker-date" | "new-page";

export interface MenuOption {
  /**
   * Must be unique within a list: it serves as the React key and as part of the element's id.
   */
  id: string;
  section: "People" | "Date" | "Reminder" | "Pages" | "New page" | "Records";
  label: string;
  hint?: string;
  icon: ReactNode;
  pick(): MenuPick;
  /** The person whom it mentions. */
  userId?: string;
}

/**
 * Vowel signs and the stretching stroke are removed, and alef with hamza or madda becomes a bare
 * alef, so أحمد and احمد fold to the same text.
 */
const foldedLetters: readonly (readonly [pattern: RegExp, letter: string])[] = [
  [/[\u064B-\u0652\u0640]/g, ""],
  [/[\u0623\u0625\u0622]/g, "\u0627"],
];

/** A text as people search for it: any case, and Arabic without its short vowels and forms of alef. */
export function foldMentionText(text: string): string {
  return foldedLetters.reduce(
    (folded, [pattern, letter]) => folded.replace(pattern, letter),
    text.toLowerCase(),
  );
}

/**
 * An empty query matches everything. Otherwise the whole query must stand inside one text, as
 * written or localized: "week mon" fits "next week monday", but "next monday" doesn't.
 */
function matches(query: string, ...texts: string[]): boolean {
  const wanted = foldMentionText(query.trim());
  return (
    !wanted ||
    texts.some((text) => [text, localize(text)].some((form) => foldMentionText(form).includes(wanted)))
  );
}

/** The next day, and the next Monday that is not today, at nine in the morning. */
export function tomorrow(now: Date): Date {
  // Counting in calendar days keeps nine o'clock across a clock change, and the constructor
  // carries over: 31 January plus one is 1 February.
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 9);
}
function nextMonday(now: Date): Date {
  // With Sunday as 0, Wednesday gives (8 - 3) % 7 = 5 days. Monday gives 0, which becomes 7, so
  // today is never the answer.
  const days = (8 - now.getDay()) % 7 || 7;
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 9);
}

function peopleOptions(query: string): MenuOption[] {
  const people = getPeople();
  const me = currentUserId();
  // The section is left out when there is nobody to mention but the current user.
  if (!people.some((person) => person.id !== me)) return [];
  return people
    .filter((person) => matches(query, person.name))
    .slice(0, 6)
    .map(({ id, name }) => ({
      id: `user:${id}`,
      section: "People",
      label: name,
      hint: id === me ? "You" : undefined,
      icon: <Avatar id={id} name={name} size={20} photo={personAvatar(id)} />,
      pick: () => ({ token: userMentionToken(id, name) }),
      userId: id,
    }));
}

function dateOptions(query: string, now: Date): MenuOption[] {
  const days: readonly (readonly [label: string, date: Date, keywords: string])[] = [
    ["Today", now, "today now"],
    ["Tomorrow", tomorrow(now), "tomorrow"],
    ["Next week", nextMonday(now), "next week monday"],
  ];
  // "date" is matched along with the keywords, so typing it offers all three days.
  const options = days
    .filter(([label, , keywords]) => matches(query, label, keywords, "date"))
    .map(
      ([label, date]): MenuOption => ({
        id: `date:${label}`,
        section: "Date",
        label,
        hint: date.toLocaleDateString(undefined, { weekday: "short", month: "short", day: "numeric" }),
        icon: <Calendar size={16} />,
        pick: () => ({ token: dayMentionToken(date) }),
      }),
    );
  if (matches(query, "Pick a date…", "date pick calendar day choose")) {
    options.push({
      id: "date:pick",
      section: "Date",
      label: "Pick a date…",
      hint: "Calendar, time and range",
      icon: <CalendarDays size={16} />,
      pick: () => "picker-date",
    });
  }
  return options;
}

function reminderOptions(query: string, now: Date): MenuOption[] {
  // A null time marks the option that opens the picker. One hour is counted as elapsed time, the
  // other two by the calendar.
  const times: readonly (readonly [label: string, time: Date | null, keywords: string])[] = [
    ["Remind me in 1 hour", new Date(now.getTime() + 3_600_000), "remind reminder hour later"],
    ["Remind me tomorrow", tomorrow(now), "remind reminder tomorrow"],
    ["Remind me next week", nextMonday(now), "remind reminder next week"],
    ["Remind me…", null, "remind reminder custom pick date time"],
  ];
  const owner = currentUserId();
  return times
    .filter(([label, , keywords]) => matches(query, label, keywords))
    .map(([label, time]) => ({
      id: `remind:${label}`,
      section: "Reminder",
      label,
      hint: time
        ? time.toLocaleString(undefined, { weekday: "short", hour: "numeric", minute: "2-digit" })
        : "Pick a date and time",
      icon: time ? <AlarmClock size={16} /> : <CalendarClock size={16} />,
      pick: () =>
        time
          ? {
              token: dateMentionToken({
                start: formatLocalDateTime(time, true),
                remind: 0,
                ...(owner && { owner }),
              }),
            }
          : "picker",
    }));
}

/**
 * Days and reminders share one moment, so both sections agree on which day is tomorrow.
 */
export function mentionOptions(query: string, now = new Date()): MenuOption[] {
  return [...peopleOptions(query), ...dateOptions(query, now), ...reminderOptions(query, now)];
}

/** The pages that fit best, the last edited first, without sorting all of them. */
function latestPages(pages: PageMap, wanted: string, count: number): Page[] {
  // Stays sorted with the newest first: with times 9 and 5 in it, a page of 7 goes in between.
  // Once it is longer than count the oldest drops out, so it never holds more than count + 1
  // pages.
  const found: Page[] = [];
  for (const id in pages) {
    const page = pages[id];
    if (!page || page.template || !foldedText(page.title || "Untitled").includes(wanted)) continue;
    const index = found.findIndex((other) => other.updatedAt < page.updatedAt);
    found.splice(index === -1 ? found.length : index, 0, page);
    if (found.length > count) found.pop();
  }
  return found;
}

export function pageLinkOptions(query: string, pages: PageMap, offerNewPage: boolean): MenuOption[] {
  const title = query.trim();
  const options = latestPages(pages, foldedText(title), 6).map(
    (page): MenuOption => ({
      id: `page:${page.id}`,
      section: "Pages",
      label: page.title || "Untitled",
      icon: <PageIcon icon={page.icon} />,
      // The token gets the stored title, even an empty one; "Untitled" is only the label.
      pick: () => ({ token: pageMentionToken(page.id, page.title) }),
    }),
  );
  // Comes after the pages found, and needs a title that is more than spaces.
  if (offerNewPage && title) {
    options.push({
      id: "new-page",
      section: "New page",
      label: `New subpage “${title}”`,
      icon: <FilePlus size={16} />,
      pick: () => "new-page",
    });
  }
  return options;
}

export function recordOptions(query: string, databases: readonly DatabaseEntry[]): MenuOption[] {
  const wanted = foldedText(query.trim());
  const options: MenuOption[] = [];
  // Without a query there are no records, so a trigger just typed doesn't list rows.
  if (!wanted) return options;
  for (const { block, pageTitle } of databases) {
    for (const row of block.rows) {
      const title = rowTitle(block, row);
      if (!foldedText(title).includes(wanted)) continue;
      options.push({
        id: `row:${row.id}`,
        section: "Records",
        label: title,
        hint: block.title || pageTitle,
        icon: <PageIcon icon={row.icon} />,
        pick: () => ({ token: rowMentionToken(row.id, title) }),
      });
      // Leaves both loops at the fifth match, so earlier databases and rows win and the rest are
      // not read.
      if (options.length === 5) return options;
    }
  }
  return options;
}

/**
 * The option that Enter takes without a choice. A number after "+" is a phone number as often as a
 * title, so it makes a page only when the person picks that.
 */
export function firstChoice(options: readonly MenuOption[], query: string): number {
  // For "49 170" with only "new-page" on offer this gives -1, and Enter is left to the text; for
  // "Plans" it gives 0. Any other option in the list can still be taken after a number.
  return options.findIndex((option) => option.id !== "new-page" || !/^\s*\d/.test(query));
}
