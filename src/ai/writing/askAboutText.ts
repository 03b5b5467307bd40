/*
 * Builds the question about an existing text and sends it to the fast model. textMessage puts the
 * document, the paragraph with the cursor and the request into one string; askAboutText sends that
 * string as the only user message. The mode picks the wording of the request and also decides
 * whether the web may be searched. Drafts reach the caller through onText, the complete reply
 * through the promise.
 */
import type { Workspace } from "../../model/records.ts";
import type { AgentSettings } from "../agent/agentRecords.ts";
import type { ModelReply } from "../agent/modelContract.ts";
import { callModel } from "../agent/models/callModel.ts";
import { fastModelOf } from "../agent/settings/agentSettings.ts";
import { printBlockMarkdown } from "../markdown/printBlockMarkdown.ts";
import { readableNotes } from "../mcp/readableNotes.ts";
import { quoted } from "./writeAtLine.ts";
import type { WritingContext } from "./writingContext.ts";
import { writingHelpPrompt } from "./writingPrompts.ts";
import { findWrittenPage } from "./writtenPage.ts";

/** What people ask about a text that is there. */
export type TextMode = "continue" | "improve" | "research" | "custom";

/**
 * Counted in characters from the end of the document, so a longer one loses its beginning, title
 * included.
 */
const roomForPage = 12_000;
const longestAnswer = 2000;

/**
 * Only "research" and "custom" use the typed text; the other two have a fixed request. The mapped
 * type makes a new mode without a request a type error.
 */
const requests: { readonly [Mode in TextMode]: (text: string) => string } = {
  continue: () => "Continue writing from the cursor.",
  improve: () => "Improve the selected text.",
  research: (text) =>
    `Research this and give me facts I can use here${text ? `: ${text}` : " (the subject is what I'm writing about at the cursor)"}.`,
  custom: (text) => text,
};

export function textMessage(
  workspace: Workspace,
  { pageId, blockId, before, selected, after }: Omit<WritingContext, "element" | "anchor" | "isSecret">,
  mode: TextMode,
  text: string,
): string {
  // The document is read from the readable notes. If the page isn't found there, the document part
  // is empty, but the paragraph and the selection are still sent.
  const notes = readableNotes(workspace);
  const page = findWrittenPage(notes, pageId, blockId);
  const document = page ? [page.title, ...printBlockMarkdown(page.blocks, notes.titles)].join("\n") : "";
  // With "See " before, "it" selected and " now" after, the paragraph reads "See «it» now"; with
  // nothing selected, ▮ stands in that place.
  return [
    `The document so far:\n${quoted(document.slice(-roomForPage))}`,
    `The paragraph I'm in, with ▮ at my cursor:\n${quoted(before + (selected ? `«${selected}»` : "▮") + after)}`,
    ...(selected ? [`Selected text (between « »): ${selected}`] : []),
    `Request: ${requests[mode](text.trim())}`,
  ].join("\n\n");
}

/** A short answer of the quick model, for the person to look at. */
export function askAboutText(
  settings: AgentSettings,
  message: string,
  mode: TextMode,
  onText: (text: string) => void,
  signal: AbortSignal,
): Promise<ModelReply> {
  // The mode can only take web search away: it stays off when the settings have it off.
  const maySearch = mode === "research" || mode === "custom";
  return callModel(
    { ...settings, model: fastModelOf(settings), webSearch: settings.webSearch && maySearch },
    {
      system: writingHelpPrompt,
      messages: [{ role: "user", parts: [{ type: "text", text: message }] }],
      tools: [],
      maxTokens: longestAnswer,
      onDraft: ({ text }) => onText(text),
    },
    signal,
  );
}
