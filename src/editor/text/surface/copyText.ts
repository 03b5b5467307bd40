import type { ClipboardEvent } from "react";
import { createBlock } from "../../../model/constructors.ts";
import { inlineTextToHtml } from "../../../model/export/inlineHtml.ts";
import { plainInlineText } from "../../../model/text/inlineMarks.ts";
import { mentionChipLabel, splitMentionChips } from "../../../model/text/mentionChips.ts";
import { blocksClipboardType } from "../../contract.ts";
import { markedSlice } from "../inline/editText.ts";
import { hasStructure } from "../inline/hiddenSpans.ts";
import type { TextSurface } from "./TextSurface.ts";

/**
 * Copies and cuts selected text. The browser copies what is plain; of anything else it would copy the
 * tokens of mentions and lose equations. Other programs get what people read, this one the text itself.
 */
export function handleSurfaceCopy(surface: TextSurface, event: ClipboardEvent): void {
  const { start, end } = surface.selection();
  const selected = start < end ? markedSlice(surface.text, start, end) : "";
  if (!hasStructure(selected)) return;
  event.preventDefault();
  const readable = splitMentionChips(selected)
    .map((run) => (run.chip ? mentionChipLabel(run.chip) : plainInlineText(run.text)))
    .join("");
  event.clipboardData.setData("text/plain", readable);
  event.clipboardData.setData("text/html", inlineTextToHtml(selected));
  event.clipboardData.setData(blocksClipboardType, JSON.stringify([createBlock("paragraph", selected)]));
  if (event.type === "cut") surface.typing.type("");
}
