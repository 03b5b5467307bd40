/*
 * Puts a scripted reply into the form of Messages, either as one object or as the text of
 * server-sent events. `message` and `messageEvents` draw on the same helpers for usage, stop
 * reason and citations, so both forms tell the same story. The events come in three groups, so
 * that the sender can leave out the end or put the failure in its place.
 */
import type { Conversation } from "./conversation.ts";
import { callArguments, pieces, type Reply, tokensOf } from "./script.ts";

const usageOf = ({ request }: Conversation, { usage, text }: Reply) => {
  // Without scripted usage, four letters count as one token, rounded up: a text of 10 letters
  // gives 3. Arguments of calls are not counted.
  const { input, output } = usage ?? { input: tokensOf(request), output: tokensOf(text) };
  return { input_tokens: input, output_tokens: output };
};

function stopReason({ finish, calls }: Reply): string {
  // Only "length" is translated. Any other `finish` goes out as it stands, even when the reply has
  // calls.
  if (finish === "length") return "max_tokens";
  return finish ?? (calls.length > 0 ? "tool_use" : "end_turn");
}

const citationsOf = ({ sources }: Reply) =>
  sources.map((source) => ({ type: "web_search_result_location", cited_text: "", ...source }));

function readInput(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // A whole answer needs a parsed value, so unreadable arguments become an empty object here,
    // while the stream sends the same text untouched.
    return {};
  }
}

/** A whole answer in the form of Messages. */
export function message(asked: Conversation, reply: Reply, id: string): object {
  const text = { type: "text", text: reply.text, citations: citationsOf(reply) };
  const calls = reply.calls.map((call, index) => ({
    type: "tool_use",
    id: `toolu_${id}_${index}`,
    name: call.name,
    input: readInput(callArguments(call)),
  }));
  return {
    id,
    type: "message",
    role: "assistant",
    model: asked.model,
    content: [...(reply.text ? [text] : []), ...calls],
    stop_reason: stopReason(reply),
    usage: usageOf(asked, reply),
  };
}

/** The same as the events of a stream: first what was said, then how it ended. */
export function messageEvents(
  asked: Conversation,
  reply: Reply,
  id: string,
): { said: string[]; end: string[]; failure: string } {
  // The type stands both in the event line and in the data, and the blank line at the end closes
  // the event.
  const event = (type: string, value: object) =>
    `event: ${type}\ndata: ${JSON.stringify({ type, ...value })}\n\n`;
  const block = (index: number, start: object, deltas: object[]) => [
    event("content_block_start", { index, content_block: start }),
    ...deltas.map((delta) => event("content_block_delta", { index, delta })),
    event("content_block_stop", { index }),
  ];
  const textDeltas = [
    ...pieces(reply.text, reply.pieceLength).map((text) => ({ type: "text_delta", text })),
    ...citationsOf(reply).map((citation) => ({ type: "citations_delta", citation })),
  ];
  // Blocks are numbered without gaps: text and two calls get 0, 1 and 2, while two calls without
  // text get 0 and 1.
  const first = reply.text ? 1 : 0;
  const { input_tokens, output_tokens } = usageOf(asked, reply);
  const start = { id, type: "message", role: "assistant", model: asked.model, content: [] };
  return {
    said: [
      event("message_start", { message: { ...start, usage: { input_tokens, output_tokens: 1 } } }),
      event("ping", {}),
      ...(reply.text ? block(0, { type: "text", text: "" }, textDeltas) : []),
      ...reply.calls.flatMap((call, index) =>
        block(
          first + index,
          { type: "tool_use", id: `toolu_${id}_${index}`, name: call.name, input: {} },
          pieces(callArguments(call), reply.pieceLength).map((piece) => ({
            type: "input_json_delta",
            partial_json: piece,
          })),
        ),
      ),
    ],
    end: [
      event("message_delta", { delta: { stop_reason: stopReason(reply) }, usage: { output_tokens } }),
      event("message_stop", {}),
    ],
    failure: event("error", { error: { type: "overloaded_error", message: "The model is overloaded" } }),
  };
}
