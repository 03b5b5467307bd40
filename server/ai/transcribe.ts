/*
 * Sends a recording to a speech service as a multipart form and turns the answer into text and,
 * where speakers are named, into turns. `transcribe` puts the form together as a stream around the
 * file, and `readTranscript` checks and merges what comes back. Failures of the call and
 * unreadable answers all leave as `voice_failed`.
 */
import { createReadStream } from "node:fs";
import { Readable } from "node:stream";
import { z } from "zod";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError, systemCodeOf } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { callUpstream, readUpstream } from "./callUpstream.ts";

const part = z.looseObject({ speaker: z.union([z.string(), z.number()]).nullish(), text: z.string() });
/** Services that tell speakers apart name them with each part. */
const answerSchema = z.looseObject({ text: z.string(), segments: z.array(part).nullish().catch(null) });

export interface SpeakerTurn {
  speaker: string;
  text: string;
}

export interface Transcript {
  text: string;
  /** Who said what; empty when the service does not tell. */
  turns: SpeakerTurn[];
}

/**
 * `size` must be the exact number of bytes in the file at `path`, because the announced length of
 * the request is reckoned from it.
 */
export interface Recording {
  path: string;
  size: number;
  /** Its media type. */
  type: string;
  /** A short code; empty to have it found out. */
  language: string;
}

/** Services go by the ending of a file's name. */
const endingOf = (type: string): string =>
  ["ogg", "mp4", "wav", "mpeg", "flac"].find((ending) => type.includes(ending)) ?? "webm";

/** Has a recording written out. It goes from the disk to the service and is nowhere whole in memory. */
export async function transcribe(
  server: ServerContext,
  recording: Recording,
  signal: AbortSignal,
): Promise<Transcript> {
  const { speech } = server.settings;
  if (!speech) throw new ApiError("voice_off");
  // An empty recording costs no call, but a server without speech still says `voice_off` first.
  if (recording.size === 0) return { text: "", turns: [] };
  // The random tail keeps the boundary from turning up inside the recording, where it would end
  // the file early.
  const boundary = `ruvel-${randomTail(20)}`;
  const field = (name: string, value: string) =>
    `--${boundary}\r\nContent-Disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`;
  const fileName = `voice.${endingOf(recording.type)}`;
  const head = Buffer.from(
    field("model", speech.model) +
      (recording.language ? field("language", recording.language) : "") +
      `--${boundary}\r\nContent-Disposition: form-data; name="file"; filename="${fileName}"\r\n` +
      `Content-Type: ${recording.type}\r\n\r\n`,
  );
  // The line break in front belongs to the boundary and not to the file.
  const end = Buffer.from(`\r\n--${boundary}--\r\n`);
  // The file is opened only when the head has been taken, and is read piece by piece.
  async function* form() {
    yield head;
    yield* createReadStream(recording.path);
    yield end;
  }
  try {
    // The length has to be known before the stream runs: a head of 300 bytes, a file of 5000 and
    // an end of 40 make 5340.
    const answer = await callUpstream({
      url: `${speech.url}/audio/transcriptions`,
      key: speech.key,
      headers: {
        "Content-Type": `multipart/form-data; boundary=${boundary}`,
        "Content-Length": head.length + recording.size + end.length,
      },
      body: Readable.from(form()),
      signal,
    });
    const text = await readUpstream(answer);
    if (answer.statusCode !== 200) {
      server.log.write(`The speech service answered ${answer.statusCode}`);
      throw new ApiError("voice_failed");
    }
    return readTranscript(text);
  } catch (error) {
    // Someone who left is no fault of the service and is not logged. An `ApiError` was either
    // logged above or comes from `readUpstream`, whose `ai_failed` for an endless answer becomes
    // `voice_failed` below.
    if (!(error instanceof ApiError) && !signal.aborted) {
      server.log.write(`The speech service is not reached: ${systemCodeOf(error)}`);
    }
    throw new ApiError("voice_failed");
  }
}

function readTranscript(text: string): Transcript {
  const answer = answerSchema.parse(JSON.parse(text));
  const turns: SpeakerTurn[] = [];
  for (const { speaker, text } of answer.segments ?? []) {
    // One part without a speaker gives up all turns, since turns with gaps would not hold the
    // whole conversation.
    if (speaker === null || speaker === undefined) return { text: answer.text.trim(), turns: [] };
    const last = turns.at(-1);
    // Neighbouring parts of one speaker become one turn: 0 "Hi", 0 "there", 1 "Yes" give "Hi
    // there" and "Yes". Numbers are compared as strings, as they are stored.
    if (last?.speaker === String(speaker)) last.text = `${last.text} ${text.trim()}`;
    else turns.push({ speaker: String(speaker), text: text.trim() });
  }
  return { text: answer.text.trim(), turns: turns.filter((turn) => turn.text) };
}
