/*
 * Ranks the other pages by words shared in their titles and by closeness in the page tree, then
 * prints the best as Markdown samples. Pages without a score drop out. Among equal scores the one
 * updated last wins.
 */
import type { Page } from "../../model/records.ts";
import { printBlockMarkdown } from "../markdown/printBlockMarkdown.ts";
import type { ReadableNotes } from "../mcp/readableNotes.ts";

/**
 * Only the twelve best pages are printed, which limits the work. If too few of them are long
 * enough, there are fewer samples than asked for.
 */
const mostRead = 12;
const shortest = 300;
const longest = 1200;

/**
 * Runs of three or more letters, so "to" never counts. Without a match the set is empty.
 */
const wordsIn = (text: string) => new Set(text.toLowerCase().match(/\p{L}{3,}/gu));

/** Samples of how the person writes, from pages that have to do with this one and the request. */
export function findVoiceExamples(
  { pages, titles, find }: ReadableNotes,
  page: Page,
  request: string,
  count = 3,
): string {
  const keywords = wordsIn([request, page.title, find(page.parentId ?? "")?.title ?? ""].join(" "));
  const scoreOf = (other: Page) => {
    const named = [...wordsIn(other.title)].filter((word) => keywords.has(word)).length;
    // The check for a parent keeps top-level pages from all counting as siblings.
    const isNear = (page.parentId && other.parentId === page.parentId) || other.parentId === page.id;
    // One shared word (3) outweighs closeness (2); both together give 5.
    return 3 * named + (isNear ? 2 : 0);
  };
  return pages
    .filter(({ id }) => id !== page.id)
    .map((other) => ({ other, score: scoreOf(other) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || b.other.updatedAt - a.other.updatedAt)
    .slice(0, mostRead)
    .map(({ other }) => ({
      title: other.title,
      text: printBlockMarkdown(other.blocks, titles).join("\n").trim(),
    }))
    .filter(({ text }) => text.length >= shortest)
    .slice(0, count)
    .map(({ title, text }) => `## ${title}\n${text.slice(0, longest)}${text.length > longest ? " […]" : ""}`)
    .join("\n\n");
}
