import type { Page } from "../../../model/records.ts";

/** What the agent is asked to do with a note. */
export const makeCardsPrompt = ({ id, title }: Pick<Page, "id" | "title">): string =>
  [
    `Read my note "${title || "Untitled"}" (page id ${id}) and write flashcards for its key ideas.`,
    `Add them at the end of that same page, under a heading "Cards", one card per paragraph, written exactly as: Question :: Answer (with a space on each side of ::).`,
    "Write 5 to 12 cards, in the note's own language. Keep each answer short: one fact or idea. Don't change anything else in the note.",
  ].join(" ");
