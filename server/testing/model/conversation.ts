import { z } from "zod";

/** What a model was asked, in either form. */
export interface Conversation {
  model: string;
  system: string;
  /** The person's latest words. */
  request: string;
  /** What was called since then, with what came back. */
  calls: { name: string; result: string }[];
  /** Names of the tools on offer. */
  tools: string[];
  isStreamed: boolean;
  /** Whether the request wants to be told of tokens at the end of a stream. */
  wantsUsage: boolean;
}

const part = z.looseObject({
  type: z.string(),
  text: z.string().optional(),
  id: z.string().optional(),
  name: z.string().optional(),
  tool_use_id: z.string().optional(),
  content: z.unknown().optional(),
});
const contentSchema = z.union([z.string(), z.array(part), z.null()]).optional();
const bodySchema = z.looseObject({
  model: z.string(),
  system: contentSchema,
  messages: z.array(
    z.looseObject({
      role: z.string(),
      content: contentSchema,
      tool_call_id: z.string().optional(),
      tool_calls: z
        .array(z.looseObject({ id: z.string(), function: z.looseObject({ name: z.string() }) }))
        .optional(),
    }),
  ),
  tools: z
    .array(
      z.looseObject({
        name: z.string().optional(),
        function: z.looseObject({ name: z.string() }).optional(),
      }),
    )
    .optional(),
  stream: z.boolean().optional(),
  stream_options: z.looseObject({ include_usage: z.boolean().optional() }).optional(),
  usage: z.looseObject({ include: z.boolean().optional() }).optional(),
});

const partsOf = (content: z.output<typeof contentSchema>): z.output<typeof part>[] =>
  typeof content === "string" ? [{ type: "text", text: content }] : (content ?? []);
const textOf = (content: z.output<typeof contentSchema>): string =>
  partsOf(content)
    .flatMap(({ text }) => text ?? [])
    .join("\n");

/** Reads the body of a request; null when a provider would refuse it. */
export function readConversation(text: string): Conversation | null {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return null;
  }
  const parsed = bodySchema.safeParse(value);
  if (!parsed.success) return null;
  const body = parsed.data;
  let request = "";
  let calls: (Conversation["calls"][number] & { id: string })[] = [];
  const answerCall = (id: string | undefined, result: string) => {
    const call = calls.find((one) => one.id === id);
    if (call) call.result = result;
  };
  for (const { role, content, tool_call_id, tool_calls = [] } of body.messages) {
    if (role === "tool") answerCall(tool_call_id, textOf(content));
    for (const call of tool_calls) calls.push({ id: call.id, name: call.function.name, result: "" });
    for (const { type, id = "", name = "", tool_use_id, content: result } of partsOf(content)) {
      if (type === "tool_use") calls.push({ id, name, result: "" });
      if (type === "tool_result")
        answerCall(tool_use_id, typeof result === "string" ? result : JSON.stringify(result));
    }
    const words = textOf(content);
    if (role === "user" && words) {
      request = words;
      calls = [];
    }
  }
  const system = [
    textOf(body.system),
    ...body.messages.filter(({ role }) => role === "system").map(({ content }) => textOf(content)),
  ];
  return {
    model: body.model,
    system: system.filter(Boolean).join("\n"),
    request,
    calls,
    tools: (body.tools ?? []).flatMap((tool) => tool.function?.name ?? tool.name ?? []),
    isStreamed: body.stream === true,
    wantsUsage: body.stream_options?.include_usage === true || body.usage?.include === true,
  };
}
