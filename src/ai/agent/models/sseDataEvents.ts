import { readingFailure, unreadableAnswer } from "./providerErrors.ts";

/** Stands for the line by which a provider says that its answer is whole. */
export const lastEvent = Symbol("the last event");

function eventIn(line: string): unknown {
  if (!line.startsWith("data:")) return undefined;
  const data = line.slice("data:".length).trim();
  if (!data) return undefined;
  if (data === "[DONE]") return lastEvent;
  try {
    return JSON.parse(data);
  } catch (cause) {
    throw new Error(unreadableAnswer, { cause });
  }
}

/** The JSON values of a stream of events, as they come. A line without an end does not count. */
export async function* sseDataEvents(response: Response): AsyncGenerator<unknown> {
  const reader = response.body?.pipeThrough(new TextDecoderStream()).getReader();
  if (!reader) return;
  let rest = "";
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      const lines = (rest + value).split(/\r?\n/);
      rest = lines.pop() ?? "";
      for (const line of lines) {
        const event = eventIn(line);
        if (event !== undefined) yield event;
      }
    }
  } catch (error) {
    throw readingFailure(error);
  } finally {
    // Whoever stops listening hangs up.
    reader.cancel().catch(() => {});
  }
}
