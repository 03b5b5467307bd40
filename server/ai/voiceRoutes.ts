import { rm } from "node:fs/promises";
import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { dictationPolishPrompt } from "../../src/api/dictationPolishPrompt.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { receiveFile } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import { minute, second } from "../frame/clock.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { readJson } from "../frame/requests.ts";
import { requireMember } from "../teams/rights.ts";
import { countTokens, requireTokensLeft, tokensOfRecording, whileTokensLast } from "./aiUsage.ts";
import { askModel } from "./askModel.ts";
import { readTurns, turnsPrompt } from "./meetingTurns.ts";
import { type Recording, type SpeakerTurn, type Transcript, transcribe } from "./transcribe.ts";

const polishBody = z.object({ text: z.string(), seconds: z.number().nonnegative().default(0) });
/** From here on a recording goes to the model for long ones. */
const longRecording = 20 * minute;

/** Speech into text, through the services of this server. Recordings are kept only while their request lasts. */
export function addVoiceRoutes(app: App, server: ServerContext): void {
  const { settings, throttles } = server;

  /** The person who asks, once they may. */
  const requireSpeaker = (request: Request): Id => {
    const { user } = requireMember(server, request, "write");
    requireConfirmedAddress(user);
    throttles.take("modelCallsByPerson", user.id);
    return user.id;
  };

  /** Recordings count towards the month of Ruvel AI, on a server that has it. */
  async function listen(userId: Id, recording: Recording, signal: AbortSignal): Promise<Transcript> {
    if (!settings.ai) return transcribe(server, recording, signal);
    const tokens = tokensOfRecording(recording.size);
    return whileTokensLast(server, userId, tokens, async () => {
      let isCharged = false;
      try {
        const transcript = await transcribe(server, recording, signal);
        isCharged = true;
        return transcript;
      } finally {
        // The service goes on for whoever hangs up.
        if (isCharged || signal.aborted) countTokens(server, userId, tokens);
      }
    });
  }

  /** Takes a recording in and has it written out; `goOn` makes the answer of that. */
  async function writeOut(
    request: Request,
    goOn: (transcript: Transcript, userId: Id, signal: AbortSignal) => Promise<object> | object,
  ): Promise<Response> {
    const userId = requireSpeaker(request);
    if (!settings.speech) throw new ApiError("voice_off");
    if (settings.ai) requireTokensLeft(server, userId);
    const { path, size } = await receiveFile(server, request, userId, bodyLimits.recording);
    try {
      const [type = "audio/webm"] = /^audio\/[\w.+-]+/.exec(request.req.header("content-type") ?? "") ?? [];
      const [language = ""] = /^[a-z]{2,3}$/i.exec(request.req.query("language") ?? "") ?? [];
      const signal = server.relays.begin(request);
      const transcript = await listen(userId, { path, size, type, language }, signal);
      return request.json(await goOn(transcript, userId, signal));
    } finally {
      await rm(path, { force: true });
    }
  }

  /** The model for a recording of this length; null on a server without one. */
  const modelFor = (userId: Id, seconds: number): string | null => {
    if (!settings.ai) return null;
    requireTokensLeft(server, userId);
    return seconds * second >= longRecording ? settings.ai.polishLongModel : settings.ai.polishModel;
  };

  async function findTurns(
    userId: Id,
    text: string,
    seconds: number,
    signal: AbortSignal,
  ): Promise<SpeakerTurn[]> {
    try {
      const model = modelFor(userId, seconds);
      const messages = [{ role: "user" as const, content: text }];
      const answer =
        model && (await askModel(server, { userId, model, system: turnsPrompt, messages, signal }));
      const turns = answer && readTurns(answer, text);
      if (turns) return turns;
    } catch (error) {
      // What was said counts for more than who said it.
      if (!(error instanceof ApiError) || signal.aborted) throw error;
    }
    return [{ speaker: "Speaker 1", text }];
  }

  app.post("/api/teams/:teamId/voice/transcribe", (request) => writeOut(request, ({ text }) => ({ text })));

  app.post("/api/teams/:teamId/voice/meeting", (request) =>
    writeOut(request, async ({ text, turns }, userId, signal) => {
      if (turns.length > 0 || !text) return { turns };
      const seconds = Number(request.req.query("seconds")) || 0;
      return { turns: await findTurns(userId, text, seconds, signal) };
    }),
  );

  app.post("/api/teams/:teamId/voice/polish", async (request) => {
    const userId = requireSpeaker(request);
    const { text, seconds } = await readJson(request, polishBody);
    const model = modelFor(userId, seconds);
    if (!model) throw new ApiError("voice_off");
    if (!text.trim()) return request.json({ text: "" });
    const signal = server.relays.begin(request);
    const messages = [{ role: "user" as const, content: text }];
    const polished = await askModel(server, {
      userId,
      model,
      system: dictationPolishPrompt,
      messages,
      signal,
    });
    return request.json({ text: polished });
  });
}
