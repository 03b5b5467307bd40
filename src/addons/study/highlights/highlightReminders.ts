import { dayNumber, shiftDays } from "../../../database/engine/modules/dates/calendarDays.ts";
import type { Workspace } from "../../../model/records.ts";
import type { AddonReminder } from "../../api/addonApi.ts";
import { dayKey } from "../schedule/studyDays.ts";
import { collectPassages } from "./passages.ts";
import { highlightPreferences, pickHighlights } from "./pickHighlights.ts";

/** When the day's first passage may arrive as a notification. */
export const morningTimes = ["07:00", "08:00", "09:00", "20:00"] as const;

const longestText = 180;

/** A text as a notification holds it, never cut inside a character of two code units. */
const shortened = (text: string): string =>
  text.length > longestText ? `${text.slice(0, longestText - 1).replace(/[\uD800-\uDBFF]$/, "")}…` : text;

const daysAhead = Array.from({ length: 7 }, (_, days) => days);

/** The reminders of the next seven days at a time of day, such as "07:00". What is behind the notes password stays out. */
export function highlightReminders(workspace: Workspace, now: number, time: string): AddonReminder[] {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  const passages = collectPassages(workspace, false);
  const preferences = highlightPreferences(workspace);
  return daysAhead.flatMap((days): AddonReminder[] => {
    const at = shiftDays(new Date(now), days).setHours(hours, minutes, 0, 0);
    const [first] = at > now ? pickHighlights(passages, dayNumber(new Date(at)), preferences) : [];
    if (!first) return [];
    const { pageId, blockId, space, noteTitle, text } = first;
    return [
      {
        key: `hl:${dayKey(at)}`,
        at,
        title: "Today's highlight",
        text: shortened(text),
        pageId,
        blockId,
        place: `${space.title} › ${noteTitle}`,
      },
    ];
  });
}
