import { mapInnerLists } from "../../../model/blocks/blockWalk.ts";
import { blocksToPlainText } from "../../../model/blocks/plainText.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { Block } from "../../../model/records.ts";
import { lastingLabel, splitMentionChips } from "../../../model/text/mentionChips.ts";

const place = /\uFDD0(\d+)\uFDD1/g;

/**
 * A text whose mentions cannot be taken for anything else, and what puts their labels back: the name of a page may
 * hold marks and colons.
 */
export function withoutMentions(content: string): { text: string; withLabels(part: string): string } {
  const labels: string[] = [];
  const text = splitMentionChips(content)
    .map((run) => (run.chip ? `\uFDD0${labels.push(lastingLabel(run.chip)) - 1}\uFDD1` : run.text))
    .join("");
  if (labels.length === 0) return { text: content, withLabels: (part) => part };
  return { text, withLabels: (part) => part.replace(place, (_place, index) => labels[Number(index)] ?? "") };
}

const writeDates = (content: string): string =>
  splitMentionChips(content)
    .map(({ text, chip }) => (chip?.kind === "date" || chip?.kind === "remind" ? lastingLabel(chip) : text))
    .join("");

const withWrittenDates = (blocks: Block[]): Block[] =>
  mapShared(blocks, (block) => {
    const hasMentions = "content" in block && block.content.includes("@[");
    const written = hasMentions ? { ...block, content: writeDates(block.content) } : block;
    return mapInnerLists(written, withWrittenDates);
  });

/** Blocks as the text of an answer. */
export const answerText = (blocks: Block[]): string => blocksToPlainText(withWrittenDates(blocks)).join("\n");
