/*
 * Plays a language model and speech services over HTTP, with replies that tests queue through
 * `/script`. `answer` routes by path and hands model and speech requests to `speak`, which takes
 * the oldest queued reply of the matching kind, waits out its delay and turns it into a refusal,
 * one JSON body or an event stream. Both streaming formatters give the same three parts, so
 * `streamOf` can send either form and play the faults. The queue and the counter belong to one
 * `fakeModel()` call, so two services share neither.
 */
import { setTimeout as pause } from "node:timers/promises";
import type { ArrivedRequest, FakeService } from "../fakeService.ts";
import { chatCompletion, chatCompletionEvents } from "./chatCompletions.ts";
import { readConversation } from "./conversation.ts";
import { message, messageEvents } from "./messages.ts";
import { type Reply, replySchema, scriptSchema } from "./script.ts";
import { playShow } from "./show.ts";

/** What speech services hear when nothing else was said. */
const heard = "Buy milk and call the dentist on Monday.";

const isSpeech = (path: string) => /\/(audio\/transcriptions|listen|speech-to-text)$/.test(path);

/**
 * A language model and three speech services, in the forms in which real ones answer: chat completions and
 * Messages, whole and streamed, under /v1. They answer what was queued by `POST /script`, one reply or a list
 * (script.ts tells what one can hold); `DELETE /script` forgets it. Without any the model plays a small show.
 */
export function fakeModel(): FakeService {
  const queued: Reply[] = [];
  let count = 0;

  // Takes the oldest reply of that kind and leaves the others in place. With model A, speech B and
  // model C queued, a speech request gets B, and the next two model requests get A and C.
  const next = (from: Reply["from"]): Reply | undefined => {
    const place = queued.findIndex((reply) => reply.from === from);
    return place < 0 ? undefined : queued.splice(place, 1)[0];
  };

  async function speak(request: ArrivedRequest, { pathname }: URL, hangUp: AbortSignal): Promise<Response> {
    // Counted before anything can be refused and not reset by `DELETE /script`, so no two requests
    // to one service share an id.
    const id = `reply${++count}`;
    if (isSpeech(pathname)) {
      // Parsing fills in the defaults, such as a delay of 0, that the lines below read without
      // checks.
      const reply = next("speech") ?? replySchema.parse({ text: heard });
      // A caller who hangs up makes this wait reject. The reply has left the queue by then and is
      // not put back.
      await pause(reply.delay, undefined, { signal: hangUp });
      return reply.status
        ? refusal(reply.status, reply.text, reply.retryAfter)
        : whole(reply, speechAnswer(pathname, reply));
    }
    const asked = readConversation(request.body);
    // Refused before `next` is called, so an unreadable request uses up no queued reply.
    if (!asked) return refusal(400, "The request could not be read");
    const reply = next("model") ?? replySchema.parse(playShow(asked));
    await pause(reply.delay, undefined, { signal: hangUp });
    if (reply.status) return refusal(reply.status, reply.text, reply.retryAfter);
    const isChat = pathname.endsWith("/chat/completions");
    if (!asked.isStreamed) return whole(reply, (isChat ? chatCompletion : message)(asked, reply, id));
    const events = (isChat ? chatCompletionEvents : messageEvents)(asked, reply, id);
    return new Response(streamOf(events, reply, hangUp), {
      headers: { "Content-Type": "text/event-stream" },
    });
  }

  return {
    answer(request, url, hangUp) {
      const { pathname } = url;
      if (pathname === "/script" && request.method === "POST") {
        // The whole script is parsed before the push, so one bad reply in a list keeps the entire
        // list out of the queue.
        queued.push(...scriptSchema.parse(JSON.parse(request.body)));
        return Response.json({});
      }
      if (pathname === "/script" && request.method === "DELETE") {
        queued.length = 0;
        return Response.json({});
      }
      if (pathname === "/v1/models") {
        return Response.json({ data: [{ id: "stand-in" }, { id: "stand-in-small" }, { id: "whisper-1" }] });
      }
      const isKnown = /^\/v1\/(chat\/completions|messages)$/.test(pathname) || isSpeech(pathname);
      return isKnown && request.method === "POST" ? speak(request, url, hangUp) : undefined;
    },
  };
}

function refusal(status: number, sentence: string, retryAfter?: number): Response {
  // Compared with undefined so that a wait of 0 seconds still sends the header.
  const headers = retryAfter === undefined ? undefined : { "Retry-After": String(retryAfter) };
  const error = { type: "api_error", message: sentence || "The request failed" };
  return Response.json({ type: "error", error }, { status, headers });
}

/** An answer in one piece, which the faults of streams meet, too. */
function whole({ fault }: Reply, answer: object): Response {
  const text = JSON.stringify(answer);
  if (fault === "cut") throw new Error("The connection breaks");
  if (fault === "error") return Response.json({ error: { message: "The model is overloaded" } });
  // "broken line" and "early end" both arrive here and send half the JSON with status 200: the 13
  // letters of {"text":"Hi"} become {"text, which no parser accepts.
  return new Response(fault ? text.slice(0, text.length / 2) : text, {
    headers: { "Content-Type": "application/json" },
  });
}

function streamOf(
  { said, end, failure }: ReturnType<typeof chatCompletionEvents>,
  reply: Reply,
  hangUp: AbortSignal,
): ReadableStream<Uint8Array> {
  async function* events() {
    for (const event of said) {
      yield event;
      if (reply.pause > 0) await pause(reply.pause, undefined, { signal: hangUp });
    }
    if (reply.fault === "cut") throw new Error("The connection breaks");
    if (reply.fault === "early end") return;
    if (reply.fault === "error") yield failure;
    if (reply.fault === "broken line") yield 'data: {"choices":[{"delta"\n\n';
    // The closing events go out only without a fault, so no faulty stream ends the regular way.
    if (!reply.fault) yield* end;
  }
  const coming = events();
  const encoder = new TextEncoder();
  return new ReadableStream({
    // One event is taken per pull. An error thrown in the generator rejects the pull, which breaks
    // the stream for its reader.
    async pull(controller) {
      const { done, value } = await coming.next();
      if (done) controller.close();
      else controller.enqueue(encoder.encode(value));
    },
  });
}

function speechAnswer(path: string, { text, turns }: Reply): object {
  if (!path.endsWith("/listen")) {
    return { text, ...(turns && { segments: turns.map(({ speaker, text }) => ({ speaker, text })) }) };
  }
  return { results: { channels: [{ alternatives: [{ transcript: text }] }] } };
}
