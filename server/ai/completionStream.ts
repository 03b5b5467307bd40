import { once } from "node:events";
import type { IncomingMessage, ServerResponse } from "node:http";
import { failureBody } from "../frame/apiError.ts";
import { second } from "../frame/clock.ts";
import type { ReportedUsage } from "./aiUsage.ts";

/** Proxies hang up on a connection that is silent for a minute. */
const signOfLifeEvery = 20 * second;
/** No honest event is nearly as long. */
const longestEvent = 4 * 1024 * 1024;

interface StreamEvent {
  error?: unknown;
  usage?: ReportedUsage | null;
  choices?: { finish_reason?: string | null }[];
}

export interface StreamedAnswer {
  usage: ReportedUsage | null;
  /** Mostly one for each token. */
  events: number;
}

/**
 * Hands a model's answer on, event by event, as it comes. Whatever ends it before its own end becomes an event that
 * says so: what came until then must not pass for the whole.
 */
export async function relayStream(
  upstream: IncomingMessage,
  outgoing: ServerResponse,
  signal: AbortSignal,
): Promise<StreamedAnswer> {
  const answer: StreamedAnswer = { usage: null, events: 0 };
  let hasEnded = false;

  outgoing.writeHead(200, {
    "Content-Type": "text/event-stream",
    "Cache-Control": "no-store",
    "X-Accel-Buffering": "no",
  });
  outgoing.flushHeaders();
  outgoing.on("error", () => outgoing.destroy());
  const signsOfLife = setInterval(() => outgoing.write(": thinking\n\n"), signOfLifeEvery);

  /** What goes on for a line; throws for one that tells of a failure. */
  const readLine = (line: string): string => {
    const text = line.startsWith("data:") ? line.slice("data:".length).trim() : "";
    if (!text || text === "[DONE]") {
      hasEnded ||= text !== "";
      return "";
    }
    const event = JSON.parse(text) as StreamEvent;
    if (event.error) throw new Error("The provider failed");
    answer.events++;
    answer.usage = event.usage ?? answer.usage;
    hasEnded ||= Boolean(event.choices?.[0]?.finish_reason);
    return `data: ${text}\n\n`;
  };

  try {
    let rest = "";
    for await (const piece of upstream.setEncoding("utf8") as AsyncIterable<string>) {
      const lines = (rest + piece).split(/\r?\n/);
      rest = lines.pop() ?? "";
      if (rest.length > longestEvent) throw new Error("An event without end");
      const events = lines.map(readLine).join("");
      if (events && !outgoing.write(events)) await once(outgoing, "drain", { signal });
    }
    const last = readLine(rest);
    if (!hasEnded) throw new Error("The answer broke off");
    outgoing.end(`${last}data: [DONE]\n\n`);
  } catch {
    const { message, code } = failureBody("ai_failed");
    outgoing.end(`data: ${JSON.stringify({ error: { message, code } })}\n\n`);
  } finally {
    clearInterval(signsOfLife);
    upstream.destroy();
  }
  return answer;
}
