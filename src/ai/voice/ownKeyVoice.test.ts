/*
 * Runs transcribeWithOwnKey and polishWithOwnKey against a stubbed global fetch, so no request
 * leaves the test. Each check first sets the answer with answerWith, then calls the function, then
 * reads the captured request. The cases cover the request each kind of service gets, the text
 * taken from its answer, and the sentence a person sees on failure.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { VoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { polishWithOwnKey, transcribeWithOwnKey } from "./ownKeyVoice.ts";

afterEach(() => vi.unstubAllGlobals());

/**
 * The spaces and slashes around the address and key are there on purpose: requests must go out
 * without them. The overrides come last, so a test names only what differs.
 */
const settingsWith = (speech: object = {}, polish: object = {}): VoiceSettings => ({
  speech: {
    kind: "openai",
    baseUrl: " https://speech.test/v1// ",
    model: "whisper",
    apiKey: " sk-secret ",
    language: "",
    ...speech,
  },
  polish: { kind: "openai", baseUrl: "https://models.test/v1", model: "small", apiKey: "sk-2", ...polish },
  ownKeys: true,
  detectMeetings: true,
});

/** Answers every request, and tells what came. */
function answerWith(answer: unknown, status = 200) {
  // A string goes out as it is, which lets "<html>" stand for a body that is no JSON.
  const body = typeof answer === "string" ? answer : JSON.stringify(answer);
  const fetched = vi.fn(async (_url: string, _init: RequestInit) => new Response(body, { status }));
  vi.stubGlobal("fetch", fetched);
  return () => {
    // Looks at the first request of this stub only, so each request to be checked needs its own
    // answerWith, and the returned function works only after the call.
    const [url, { headers, body: sent }] = fetched.mock.calls[0] as [string, RequestInit];
    const fields = sent instanceof FormData ? Object.fromEntries(sent) : {};
    const { file, ...rest } = fields;
    return { url, headers, fields: rest, fileName: file instanceof File ? file.name : undefined, sent };
  };
}
const sound = (type = "audio/webm") => new Blob(["sound"], { type });

test("each speech service is asked in its own words", async () => {
  let sent = answerWith({ text: " Hello " });
  expect(await transcribeWithOwnKey(sound("audio/mp4"), settingsWith({ language: "en-US" }))).toBe("Hello");
  expect(sent()).toMatchObject({
    url: "https://speech.test/v1/audio/transcriptions",
    headers: { Authorization: "Bearer sk-secret" },
    fields: { model: "whisper", language: "en" },
    fileName: "voice.mp4",
  });

  sent = answerWith({ results: { channels: [{ alternatives: [{ transcript: "Hi" }] }] } });
  // A recording without a type is announced as audio/webm, and an empty language turns on
  // detection.
  expect(await transcribeWithOwnKey(sound(""), settingsWith({ kind: "deepgram" }))).toBe("Hi");
  expect(sent()).toMatchObject({
    url: "https://speech.test/v1/listen?model=whisper&smart_format=true&punctuate=true&detect_language=true",
    headers: { Authorization: "Token sk-secret", "Content-Type": "audio/webm" },
  });

  sent = answerWith({ text: "Hey" });
  expect(await transcribeWithOwnKey(sound("audio/ogg"), settingsWith({ kind: "elevenlabs" }))).toBe("Hey");
  expect(sent()).toMatchObject({
    headers: { "xi-api-key": "sk-secret" },
    fields: { model_id: "whisper", tag_audio_events: "false" },
    fileName: "voice.webm",
  });
  // An empty language must leave the field out, not send it blank.
  expect(sent().fields).not.toHaveProperty("language_code");
});

test("a dictation is tidied by either kind of model", async () => {
  answerWith({ choices: [{ message: { content: "- Milk " } }] });
  expect(await polishWithOwnKey("uh milk", settingsWith())).toBe("- Milk");
  // The part without text comes first, to show that the answer is searched and not just read at
  // its start.
  const sent = answerWith({ content: [{ type: "thinking" }, { type: "text", text: "- Eggs" }] });
  expect(await polishWithOwnKey("uh eggs", settingsWith({}, { kind: "anthropic" }))).toBe("- Eggs");
  expect(JSON.parse(String(sent().sent))).toMatchObject({
    max_tokens: 16000,
    messages: [{ role: "user", content: "uh eggs" }],
  });
});

// A key repeated by the provider comes out as "…", and a body that is no JSON leaves just the
// status. The last three rows fail before fetch is called, so their 200 answers go unused.
test.each([
  [{}, 401, { error: { message: "Invalid key: sk-secret" } }, "Transcription failed (401): Invalid key: …"],
  [{}, 400, { detail: { code: 7 } }, 'Transcription failed (400): {"code":7}'],
  [{}, 500, "<html>", "Transcription failed (500)"],
  [{ apiKey: " " }, 200, {}, "Add a speech-to-text API key in Settings → Voice notes."],
  [{ apiKey: "مفتاح" }, 200, {}, "This is no API key. Check it in Settings → Voice notes."],
  [
    { baseUrl: "" },
    200,
    {},
    "The API address in Settings → Voice notes must begin with https:// or http://.",
  ],
])("%o answered with %i %o", async (speech, status, answer, message) => {
  answerWith(answer, status);
  await expect(transcribeWithOwnKey(sound(), settingsWith(speech))).rejects.toThrow(new Error(message));
});
