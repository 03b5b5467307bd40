import type { ClipboardEvent } from "react";
import { inlineTextToHtml } from "../../../model/export/inlineHtml.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import { plainInlineText } from "../../../model/text/inlineMarks.ts";
import { mentionChipLabel, splitMentionChips } from "../../../model/text/mentionChips.ts";
import { blocksClipboardType } from "../../../seams/blockMarks.ts";
import { markedSlice } from "../inline/editText.ts";
import type { TextSurface } from "./TextSurface.ts";

/**
 * Copies and cuts selected text. The browser would copy the tokens of mentions, lose equations, and bring
 * along how a block shows its text: big and bold, or struck out. Other programs get what people read, this
 * one the text itself.
 */
export function handleSurfaceCopy(surface: TextSurface, event: ClipboardEvent): void {
  const { start, end } = surface.selection();
  const selected = start < end ? markedSlice(surface.text, start, end) : "";
  if (!selected) return;
  event.preventDefault();
  const readable = splitMentionChips(selected)
    .map((run) => (run.chip ? mentionChipLabel(run.chip) : plainInlineText(run.text)))
    .join("");
  event.clipboardData.setData("text/plain", readable);
  event.clipboardData.setData("text/html", inlineTextToHtml(selected));
  event.clipboardData.setData(blocksClipboardType, JSON.stringify([createBlock("paragraph", selected)]));
  if (event.type === "cut") surface.typing.type("");
}
