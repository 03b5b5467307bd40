import type { Conversation } from "./conversation.ts";
import { callArguments, pieces, type Reply, tokensOf } from "./script.ts";

const usageOf = ({ request }: Conversation, { usage, text }: Reply) => {
  const { input, output } = usage ?? { input: tokensOf(request), output: tokensOf(text) };
  return { prompt_tokens: input, completion_tokens: output, total_tokens: input + output };
};
const finishOf = ({ finish, calls }: Reply) => finish ?? (calls.length > 0 ? "tool_calls" : "stop");
const annotationsOf = ({ sources }: Reply) =>
  sources.map((source) => ({ type: "url_citation", url_citation: source }));

/** A whole answer in the form of chat completions. */
export function chatCompletion(asked: Conversation, reply: Reply, id: string): object {
  const calls = reply.calls.map((call, index) => ({
    id: `call_${id}_${index}`,
    type: "function",
    function: { name: call.name, arguments: callArguments(call) },
  }));
  const message = {
    role: "assistant",
    content: reply.text || null,
    ...(calls.length > 0 && { tool_calls: calls }),
    ...(reply.sources.length > 0 && { annotations: annotationsOf(reply) }),
  };
  return {
    id,
    object: "chat.completion",
    model: asked.model,
    choices: [{ index: 0, message, finish_reason: finishOf(reply) }],
    usage: usageOf(asked, reply),
  };
}

/** The same as the events of a stream: first what was said, then how it ended. */
export function chatCompletionEvents(
  asked: Conversation,
  reply: Reply,
  id: string,
): { said: string[]; end: string[]; failure: string } {
  const event = (value: object) =>
    `data: ${JSON.stringify({ id, object: "chat.completion.chunk", model: asked.model, ...value })}\n\n`;
  const delta = (value: object, finish: string | null = null) =>
    event({ choices: [{ index: 0, delta: value, finish_reason: finish }] });
  const callDeltas = reply.calls.flatMap((call, index) => {
    const { name } = call;
    const start = { index, id: `call_${id}_${index}`, type: "function", function: { name, arguments: "" } };
    return [
      delta({ tool_calls: [start] }),
      ...pieces(callArguments(call), reply.pieceLength).map((piece) =>
        delta({ tool_calls: [{ index, function: { arguments: piece } }] }),
      ),
    ];
  });
  return {
    said: [
      delta({ role: "assistant", content: "" }),
      ...pieces(reply.text, reply.pieceLength).map((content) => delta({ content })),
      ...callDeltas,
      ...(reply.sources.length > 0 ? [delta({ annotations: annotationsOf(reply) })] : []),
    ],
    end: [
      delta({}, finishOf(reply)),
      ...(asked.wantsUsage || reply.usage ? [event({ choices: [], usage: usageOf(asked, reply) })] : []),
      "data: [DONE]\n\n",
    ],
    failure: event({ error: { message: "The model is overloaded", code: 529 } }),
  };
}
