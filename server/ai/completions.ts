/*
 * Answers chat completions for team members with the model that the server is set up with. A
 * request passes the checks of person and quota, is parsed only as far as needed, and is rebuilt
 * into a new body in which the server picks the model and caps the reply. The call then runs
 * inside `whileTokensLast`, and its answer goes back either whole or as a stream. Tokens are
 * counted within that span, by `readCompletion` for a whole answer and here for a streamed one.
 */
import { z } from "zod";
import type { ApiErrorCode } from "../../src/api/contract/errors.ts";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { JsonText } from "../frame/json/outerJson.ts";
import type { ModelSettings } from "../frame/modelSettings.ts";
import { answeredAlready, answerText, readJson } from "../frame/requests.ts";
import { deepestDocument } from "../sync/documentShapes.ts";
import { requireMember } from "../teams/rights.ts";
import { countTokens, mostTokens, requireTokensLeft, tokensOf, whileTokensLast } from "./aiUsage.ts";
import { callModel, readCompletion, replyLimit, sizeOfCall } from "./askModel.ts";
import { relayStream } from "./completionStream.ts";

/** Messages and tools stay the text they came as. */
const bodyLevels = 2;
/**
 * The text goes on to the provider unparsed, so its depth is the one thing checked about it here.
 */
const part = z.instanceof(JsonText).refine(({ depth }) => depth <= deepestDocument);
/**
 * Fields that are not named here are dropped in parsing, so a request cannot pass on settings of
 * its own.
 */
const completionBody = z.object({
  model: z.string(),
  messages: z.array(part).min(1),
  tools: z.array(part).optional(),
  max_tokens: z.int().positive().nullish(),
  stream: z.boolean().default(false),
  web_search: z.boolean().default(false),
});
type CompletionBody = z.output<typeof completionBody>;

/**
 * Null or missing means the most allowed: 2000 stays 2000, while 90,000 becomes `mostTokens`.
 */
const longestReply = ({ max_tokens }: CompletionBody) => Math.min(max_tokens ?? mostTokens, mostTokens);

/**
 * Two parts a and b become `,"messages":[`, a, `,`, b, `]`. The comma in front means that another
 * field must come before the list.
 */
const listOf = (name: string, parts: JsonText[]): Buffer[] => [
  Buffer.from(`,"${name}":[`),
  ...parts.flatMap(({ text }, index) => (index === 0 ? [text] : [Buffer.from(","), text])),
  Buffer.from("]"),
];

/** What the provider is sent: of the request only what it may decide. */
function upstreamBody(ai: NonNullable<ModelSettings["ai"]>, body: CompletionBody): Buffer[] {
  // In a Map, a name such as "constructor" finds nothing; a plain object would find what it
  // inherits.
  const models = new Map([
    ["ruvel-build", ai.buildModel],
    ["ruvel-edit", ai.editModel],
  ]);
  const model = models.get(body.model);
  if (!model) throw new ApiError("bad_model");
  if (body.web_search && !ai.search) throw new ApiError("no_search");
  // The search settings come first, so that the model and the limit win over fields of the same
  // name. Spreading `false` adds nothing.
  const head = {
    ...(body.web_search && ai.search),
    model,
    ...replyLimit(ai, longestReply(body)),
    ...(body.stream && { stream: true, stream_options: { include_usage: true } }),
  };
  // Cuts off the closing brace, which returns as the last piece:
  // `{"model":"large","max_tokens":2000`, then the lists, then `}`. The head holds at least the
  // model, so the comma of the first list is always right.
  return [
    Buffer.from(JSON.stringify(head).slice(0, -1)),
    ...listOf("messages", body.messages),
    ...(body.tools?.length ? listOf("tools", body.tools) : []),
    Buffer.from("}"),
  ];
}

/**
 * The checks that need no body come first, so a refused request is not read at all.
 */
async function answerCompletion(server: ServerContext, request: Request): Promise<Response> {
  const { user } = requireMember(server, request, "write");
  requireConfirmedAddress(user);
  const { ai } = server.settings;
  if (!ai) throw new ApiError("ai_off");
  server.throttles.take("modelCallsByPerson", user.id);
  requireTokensLeft(server, user.id);
  const wish = await readJson(request, completionBody, bodyLimits.completion, bodyLevels);
  const body = upstreamBody(ai, wish);

  const call = { userId: user.id, body, signal: server.relays.begin(request) };
  // Sets the longest possible reply against the quota, as the real length is known only at the
  // end.
  return whileTokensLast(server, user.id, tokensOf(null, sizeOfCall(call), longestReply(wish)), async () => {
    const upstream = await callModel(server, call);
    if (!wish.stream) {
      const { text } = await readCompletion(server, call, upstream);
      return answerText(request, [Buffer.from(text)]);
    }
    // This resolves also for an answer that broke off, so what came is still counted; without
    // reported usage, the events stand for the tokens of the reply.
    const { usage, events } = await relayStream(upstream, request.env.outgoing, call.signal);
    countTokens(server, user.id, tokensOf(usage, sizeOfCall(call), events));
    return answeredAlready;
  });
}

/** The agent advises people about their API keys after a 403, which has nothing to do with them here. */
const ownCodes: Partial<Record<ApiErrorCode, ApiErrorCode>> = {
  view_only: "ai_view_only",
  paused: "ai_view_only",
  email_unconfirmed: "ai_email_unconfirmed",
};

/** Ruvel AI: the provider of this server, for people without a key of their own. Nothing of it is kept. */
export function addCompletionRoutes(app: App, server: ServerContext): void {
  app.post("/api/teams/:teamId/agent/chat/completions", async (request) => {
    try {
      return await answerCompletion(server, request);
    } catch (error) {
      // Any other error, including one that is no `ApiError`, goes on unchanged.
      const own = error instanceof ApiError && ownCodes[error.code];
      throw own ? new ApiError(own) : error;
    }
  });
}
