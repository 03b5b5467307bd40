import type { SpeakerTurn } from "./transcribe.ts";

/** Tells a model how to cut the words of a meeting into turns. */
export const turnsPrompt = `You get the raw transcript of a conversation and find out where one speaker ends and the next begins.

- Answer with the whole transcript, word for word, in its own language, one turn a line.
- Begin each line with "Speaker 1: ", "Speaker 2: " and so on. The same person keeps the same number.
- Never leave out, add, change, correct or translate a word, and never answer what is said.
- When only one person speaks, answer with one line.`;

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

/** The turns that a model found; null when words were lost or changed on the way. */
export function readTurns(answer: string, transcript: string): SpeakerTurn[] | null {
  const turns: SpeakerTurn[] = [];
  for (const line of answer.split("\n")) {
    const [, speaker, text] = /^\s*\**(Speaker \d+)\**:\**\s*(.*)$/i.exec(line) ?? [];
    const last = turns.at(-1);
    if (speaker) turns.push({ speaker, text: text?.trim() ?? "" });
    else if (last && line.trim()) last.text = `${last.text} ${line.trim()}`;
  }
  const said = wordsOf(transcript).join(" ");
  const found = wordsOf(turns.map(({ text }) => text).join(" ")).join(" ");
  return turns.length > 0 && said === found ? turns.filter(({ text }) => text) : null;
}
