/*
 * Builds the message for writing into a page and runs the model until it has an answer. The
 * message holds a window of the page around the mark, samples of the person's writing if there are
 * some, and the request last. In the loop, each reply with tool calls is answered with their
 * results and the model is asked again. Text, sources, usage and the searching state go to the
 * callbacks on the way; the returned string is the final answer.
 */
import type { Workspace } from "../../model/records.ts";
import type { AgentMessage, AgentSettings, ModelUsage, ToolCall, ToolResult } from "../agent/agentRecords.ts";
import { messageText } from "../agent/chats/messages.ts";
import type { ModelSource } from "../agent/modelContract.ts";
import { callModel } from "../agent/models/callModel.ts";
import { isToolCall } from "../agent/models/replyParts.ts";
import { canSearchWeb } from "../agent/models/webSearch.ts";
import { runWebSearchTool } from "../agent/run/runWebSearchTool.ts";
import { printBlockMarkdown } from "../markdown/printBlockMarkdown.ts";
import { readableNotes } from "../mcp/readableNotes.ts";
import { webSearchTool } from "../tools/definitions/webSearchTool.ts";
import type { AnswerInPage } from "./answerInPage.ts";
import { findVoiceExamples } from "./voiceExamples.ts";
import type { WritingContext } from "./writingContext.ts";
import { writeAtLinePrompt } from "./writingPrompts.ts";
import { findWrittenPage } from "./writtenPage.ts";

const marker = "▮";
/**
 * Characters kept before and after the place of writing; the text before gets more room.
 */
const [roomBefore, roomAfter] = [8000, 2000];
const longestAnswer = 8000;
/** After so many replies that only look things up, the last one has to be the answer. */
const searchPasses = 2;

export const quoted = (text: string): string => `"""\n${text}\n"""`;

/** What the model is told: the page around the line, how the person writes, and what they ask for. */
export function writeAtLineMessage(
  workspace: Workspace,
  { pageId, blockId }: Pick<WritingContext, "pageId" | "blockId">,
  answer: Pick<AnswerInPage, "markIn">,
  request: string,
): string {
  const notes = readableNotes(workspace);
  const page = notes.find(pageId);
  const written = findWrittenPage(notes, pageId, blockId);
  // The mark takes the place of the answer's current blocks, so a new attempt doesn't see the one
  // before. If the page can't be found, the model gets the mark alone.
  const text = written
    ? [`# ${written.title}`, ...printBlockMarkdown(answer.markIn(written.blocks, marker), notes.titles)].join(
        "\n",
      )
    : marker;
  // With the mark at 10,000 the window runs from 2,000 to 12,000. Near the top the start is held
  // at 0, because a negative one would make slice count from the end.
  const at = Math.max(text.indexOf(marker), 0);
  // The title comes from the written page, so inside a database row the row's name gives the
  // keywords. An empty result leaves the whole examples part out.
  const examples = page && written && findVoiceExamples(notes, { ...page, title: written.title }, request);
  return [
    `The page, with ${marker} where your writing goes:\n${quoted(text.slice(Math.max(0, at - roomBefore), at + roomAfter))}`,
    ...(examples
      ? [
          `Examples of the person's own writing, from their other pages, for the voice only. Never continue, finish or copy them, and don't reuse their content unless asked; "[…]" marks where an example was cut:\n${quoted(examples)}`,
        ]
      : []),
    `Request: ${request}`,
  ].join("\n\n");
}

interface WritingCallbacks {
  /** The answer so far. */
  onText(text: string): void;
  /**
   * Told true before tools run and false with every draft, so the same value may come several
   * times in a row.
   */
  onSearching(isSearching: boolean): void;
  /**
   * Called after every reply and by the search tool, so it may come more than once, and each list
   * holds only what that step found.
   */
  onSources(sources: ModelSource[]): void;
  /**
   * Comes separately for each reply that reports usage; the total is left to the receiver.
   */
  onUsage(usage: ModelUsage): void;
}

/** Lets the main model write; it may look things up first. The answer is the whole text. */
export async function writeAtLine(
  settings: AgentSettings,
  message: string,
  { onText, onSearching, onSources, onUsage }: WritingCallbacks,
  signal: AbortSignal,
): Promise<string> {
  // Decides whether searching runs here, as a tool that this loop answers. If not, the settings go
  // to callModel unchanged.
  const searches = settings.webSearch && settings.kind !== "anthropic" && canSearchWeb(settings);
  // A call that can't be served gets an error result under its own id instead of throwing, so the
  // model can read it and go on.
  const runCall = async (call: ToolCall): Promise<ToolResult> =>
    call.name === webSearchTool.name && searches
      ? runWebSearchTool(settings, call, { onSources, onUsage }, signal)
      : { type: "tool_result", id: call.id, content: "Unknown tool", isError: true };

  let messages: AgentMessage[] = [{ role: "user", parts: [{ type: "text", text: message }] }];
  let streamed = "";
  // The loop has no condition of its own; it ends at the return below, at the latest in the third
  // pass.
  for (let pass = 0; ; pass++) {
    // Passes 0 and 1 may search. Pass 2 gets no tools, and its reply is returned even if it
    // contains calls.
    const isLast = pass === searchPasses;
    const reply = await callModel(
      // Without tools, a provider that may search answers in one piece.
      searches ? { ...settings, webSearch: false } : settings,
      {
        system: writeAtLinePrompt,
        messages,
        tools: searches && !isLast ? [webSearchTool] : [],
        maxTokens: longestAnswer,
        // A draft without text leaves the last streamed text in place, which is the fallback if
        // the final reply has none.
        onDraft: ({ text }) => {
          onSearching(false);
          streamed = text || streamed;
          if (text) onText(text);
        },
      },
      signal,
    );
    if (reply.usage) onUsage(reply.usage);
    onSources(reply.sources);
    const said: AgentMessage = { role: "assistant", parts: reply.parts };
    const calls = reply.parts.filter(isToolCall);
    // Text that came along with tool calls is not returned here, unless this is the last pass.
    if (calls.length === 0 || isLast) return messageText(said).trim() || streamed;
    onSearching(true);
    // The assistant's calls have to stand before their results in the conversation. The calls run
    // at the same time, yet their results keep the order of the calls; if one rejects, the whole
    // answer fails.
    messages = [...messages, said, { role: "user", parts: await Promise.all(calls.map(runCall)) }];
  }
}
