import {
  dateValueLabel,
  formatDateValue,
  formatLocalDay,
  type ParsedDateValue,
  parseDateValue,
  parseLocalDateTime,
  relativeDayLabel,
  timeLabel,
} from "../dateValues.ts";
import { randomTail } from "../ids.ts";

/** A mention inside a text, read. */
export type ParsedMentionChip =
  | { kind: "date"; date: string; value: ParsedDateValue }
  /** An older form of a reminder: still read, no longer written. */
  | { kind: "remind"; at: string; owner: string }
  | { kind: "user"; id: string; nonce: string; name: string }
  | { kind: "page" | "row"; id: string; title: string };

export interface ChipRun {
  text: string;
  chip: ParsedMentionChip | null;
}

const tokenSource = String.raw`@\[(date|remind|user|page|row):([\w.:-]{1,80})(?:\|([^\]\n\r]{0,80}))?\]`;
const wholeToken = new RegExp(`^${tokenSource}$`);

/** Finds every text that may be a mention, anywhere in a text. */
export const mentionChipPattern = new RegExp(tokenSource, "g");

export function parseMentionChip(token: string): ParsedMentionChip | null {
  const [, kind, value = "", label = ""] = wholeToken.exec(token) ?? [];
  switch (kind) {
    case "date": {
      const parsed = parseDateValue(label ? `${value}|${label}` : value);
      return parsed && { kind, date: parsed.start, value: parsed };
    }
    case "remind":
      return /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/.test(value) ? { kind, at: value, owner: label } : null;
    case "user": {
      const dot = value.indexOf(".");
      const id = dot === -1 ? value : value.slice(0, dot);
      const nonce = dot === -1 ? "" : value.slice(dot + 1);
      return id ? { kind, id, nonce, name: label || "Someone" } : null;
    }
    case "page":
    case "row":
      return { kind, id: value, title: label || "Untitled" };
    default:
      return null;
  }
}

/** Cuts a text into mentions and the runs between them; joined, they give the text again. */
export function splitMentionChips(text: string): ChipRun[] {
  if (!text.includes("@[")) return text ? [{ text, chip: null }] : [];
  const runs: ChipRun[] = [];
  let end = 0;
  for (const match of text.matchAll(mentionChipPattern)) {
    const chip = parseMentionChip(match[0]);
    if (!chip) continue;
    if (match.index > end) runs.push({ text: text.slice(end, match.index), chip: null });
    runs.push({ text: match[0], chip });
    end = match.index + match[0].length;
  }
  if (end < text.length) runs.push({ text: text.slice(end), chip: null });
  return runs;
}

export function hasMentionChips(text: string): boolean {
  return splitMentionChips(text).some((run) => run.chip);
}

export function mentionChipLabel(chip: ParsedMentionChip, now = new Date()): string {
  switch (chip.kind) {
    case "user":
      return `@${chip.name}`;
    case "date":
      return dateValueLabel(chip.value, true, now);
    case "remind": {
      const at = parseLocalDateTime(chip.at);
      return `${relativeDayLabel(at, now)} ${timeLabel(at)}`;
    }
    default:
      return chip.title;
  }
}

/** What a mention says where it is read on other days: a date is never "Tomorrow". */
export function lastingLabel(chip: ParsedMentionChip): string {
  if (chip.kind === "date") return dateValueLabel(chip.value, false);
  if (chip.kind === "remind") return dateValueLabel({ start: chip.at }, false);
  return mentionChipLabel(chip);
}

/** The text with every mention as people read it. */
export function chipsToLabels(
  text: string,
  labelOf: (chip: ParsedMentionChip) => string = mentionChipLabel,
): string {
  return splitMentionChips(text)
    .map((run) => (run.chip ? labelOf(run.chip) : run.text))
    .join("")
    .trim();
}

/** A label that fits into a token, never cut inside a character of two code units. */
function tokenLabel(text: string, length: number): string {
  const label = text.replace(/[\]\n\r|]/g, " ").slice(0, length);
  return /[\uD800-\uDBFF]$/.test(label) ? label.slice(0, -1) : label;
}

export function pageMentionToken(pageId: string, title: string): string {
  return `@[page:${pageId}|${tokenLabel(title.trim() || "Untitled", 80)}]`;
}

/** Takes the row's own id, not that of its page. */
export function rowMentionToken(rowId: string, title: string): string {
  return `@[row:${rowId}|${tokenLabel(title.trim() || "Untitled", 80)}]`;
}

/** Each mention of a person is told from the next by random characters, so that each notifies once. */
export function userMentionToken(userId: string, name: string): string {
  return `@[user:${userId}.${randomTail(6)}|${tokenLabel(name, 60)}]`;
}

export function dateMentionToken(value: ParsedDateValue): string {
  return `@[date:${formatDateValue(value)}]`;
}

export function dayMentionToken(date: Date): string {
  return `@[date:${formatLocalDay(date)}]`;
}
