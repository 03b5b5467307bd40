import { z } from "zod";
import { apiErrors } from "../../src/api/contract/errors.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { hasTokensLeft } from "../ai/aiUsage.ts";
import { askModel } from "../ai/askModel.ts";
import { ApiError, errorCodeOf, failureBody } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { readJson } from "../frame/requests.ts";
import { readHelpTitles } from "./helpTitles.ts";
import { keepChat } from "./supportChats.ts";

const chatBody = z.object({
  messages: z
    .array(z.object({ role: z.enum(["user", "assistant"]), content: z.string().max(10_000) }))
    .max(500),
  chatId: z.string().nullish(),
});
/** How much of an exchange the assistant is told. */
const toldMessages = 20;
const longestReply = 1000;
/** With this the assistant ends an answer that a person should go on with. */
const handoffMark = "[person]";

const systemText = (
  helpTitles: string,
) => `You are the support assistant of Ruvel, a workspace for notes: pages made of blocks, databases, study cards, whiteboards and dashboards, on the device first and in step across devices.

- Answer in the person's language, in a few plain sentences without Markdown.
- Say only what you know about Ruvel. Where a help page fits, name its address.
- You cannot see the person's notes or account, nor change anything for them.
- When they ask for a person, report a fault, or you do not know the answer, say so and end with ${handoffMark}.

${helpTitles ? `The help pages:\n${helpTitles}` : "There are no help pages on this server."}`;

/** The assistant that answers first. Where it is off, the interface shows a form instead. */
export function addSupportChatRoutes(app: App, server: ServerContext): void {
  const { db, clock, disk, settings, throttles } = server;
  let helpTitles: Promise<string> | null = null;

  app.post("/api/support/chat", async (request) => {
    const { user } = requirePerson(server, request);
    const { ai, supportChat } = settings;
    // Each answer costs money. Whoever gets none writes to a person, whom the interface offers then.
    const isAnswered = user.email_verified && hasTokensLeft(server, user.id);
    if (!ai || !supportChat || !isAnswered) throw new ApiError("support_chat_off");
    throttles.take("supportChatsByPerson", user.id);
    const { messages, chatId } = await readJson(request, chatBody);
    if (messages.at(-1)?.role !== "user") throw new ApiError("bad_request");
    disk.requireRoom();
    const told = messages.slice(-toldMessages);
    const id = keepChat(db, clock.now(), user.id, chatId, told);
    try {
      helpTitles ??= readHelpTitles(server);
      const answer = await askModel(server, {
        userId: user.id,
        model: ai.editModel,
        system: systemText(await helpTitles),
        messages: told,
        maxTokens: longestReply,
        signal: server.relays.begin(request),
      });
      const reply = answer.replaceAll(handoffMark, "").trim();
      if (!reply) throw new ApiError("ai_failed");
      keepChat(db, clock.now(), user.id, id, [...told, { role: "assistant", content: reply }]);
      return request.json({ chatId: id, reply, handoff: answer.includes(handoffMark) });
    } catch (error) {
      // The exchange so far is kept: a person can take it over.
      const code = errorCodeOf(error);
      if (code === "server_error") throw error;
      return Response.json({ ...failureBody(code), chatId: id }, { status: apiErrors[code][0] });
    }
  });
}
