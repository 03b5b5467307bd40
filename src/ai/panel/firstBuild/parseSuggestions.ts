import { parseChatEmphasis } from "../../agent/chats/chatEmphasis.ts";

const mostSuggestions = 3;

const withoutMarks = (line: string) =>
  parseChatEmphasis(line)
    .map(({ text }) => text)
    .join("");

/** The changes that the agent offers to make next: each stands behind an arrow on a line of its own. */
export const parseSuggestions = (reply: string): string[] =>
  reply
    .split(/\r?\n/)
    .flatMap((line) => (line.trim().startsWith("→") ? [withoutMarks(line.trim().slice(1).trim())] : []))
    .filter((suggestion) => suggestion !== "")
    .slice(0, mostSuggestions);
