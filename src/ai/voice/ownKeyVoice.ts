/*
 * Sends recordings and dictated text straight to the provider whose address and key are in the
 * settings. Both exported functions check that a key is there, choose path, headers and body by
 * the kind of service, and pass them to ask, which checks the address and key once more and posts.
 * A refused request ends in throwProviderError; an accepted answer is treated as unknown and read
 * member by member down to its text.
 */
import { dictationPolishPrompt } from "../../api/dictationPolishPrompt.ts";
import type { VoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { memberOf, messageIn, withoutKey } from "../agent/models/providerErrors.ts";
import { isProviderAddress, trimBaseUrl } from "../agent/models/providers.ts";

/**
 * Goes out as max_tokens to the anthropic kind only; the other request sets no limit.
 */
const longestPolished = 16_000;

/** The part of a language code that speech services know: "en" of "en-US". */
export const spokenLanguage = ({ speech }: VoiceSettings): string =>
  speech.language.trim().split("-")[0] ?? "";

/**
 * What speech and polish settings have in common, so that ask serves both.
 */
interface Provider {
  baseUrl: string;
  apiKey: string;
}

/** Fails with what the provider said. */
async function throwProviderError(answer: Response, what: string, provider: Provider): Promise<never> {
  const body: unknown = await answer.json().catch(() => null);
  // Providers may repeat the key in their message, so it is taken out before the person sees it.
  const detail = withoutKey(messageIn(body), provider);
  throw new Error(`${what} failed (${answer.status})${detail ? `: ${detail}` : ""}`);
}

/** Asks a provider. An address without a host would lead to Ruvel's own server, and the key with it. */
async function ask(
  provider: Provider,
  path: string,
  init: { headers: Record<string, string>; body: BodyInit },
  what: string,
): Promise<unknown> {
  const { baseUrl, apiKey } = provider;
  if (!isProviderAddress(baseUrl))
    throw new Error("The API address in Settings → Voice notes must begin with https:// or http://.");
  // fetch rejects header values with characters beyond Latin-1, and the catch below would then
  // report an unreachable provider. Spaces around the key are fine, as callers send it trimmed; a
  // space inside is not. An empty key passes, so callers must check for it first.
  if (/[^\x21-\x7e]/.test(apiKey.trim()))
    throw new Error("This is no API key. Check it in Settings → Voice notes.");
  const answer = await fetch(trimBaseUrl(baseUrl) + path, { method: "POST", ...init }).catch(() => {
    throw new Error(
      "The provider could not be reached. Check your connection and its address in Settings → Voice notes.",
    );
  });
  return answer.ok ? answer.json().catch(() => null) : throwProviderError(answer, what, provider);
}

/**
 * Anything but a string becomes "", so callers get text even from an answer of another shape.
 */
const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");
const firstOf = (list: unknown): unknown => (Array.isArray(list) ? list[0] : undefined);

function formOf(fields: Record<string, string>, audio: Blob, name: string): FormData {
  const form = new FormData();
  form.append("file", audio, name);
  // Empty values are left out: without a chosen language the form has no language field at all.
  for (const [field, value] of Object.entries(fields)) if (value) form.append(field, value);
  return form;
}

function voiceFileName({ type }: Blob): string {
  // Looks for a part of the type because it may carry codecs: "audio/ogg;codecs=opus" gives
  // voice.ogg. Unknown or empty types count as webm.
  return `voice.${type.includes("ogg") ? "ogg" : type.includes("mp4") ? "mp4" : "webm"}`;
}

/** The words of a recording, from the person's own speech service. */
export async function transcribeWithOwnKey(audio: Blob, settings: VoiceSettings): Promise<string> {
  const { speech } = settings;
  const { kind, model } = speech;
  const language = spokenLanguage(settings);
  const key = speech.apiKey.trim();
  if (!key) throw new Error("Add a speech-to-text API key in Settings → Voice notes.");
  const send = (path: string, headers: Record<string, string>, body: BodyInit) =>
    ask(speech, path, { headers, body }, "Transcription");

  if (kind === "deepgram") {
    const query = new URLSearchParams({
      model,
      smart_format: "true",
      punctuate: "true",
      // It knows the varieties of a language, too.
      ...(speech.language ? { language: speech.language } : { detect_language: "true" }),
    });
    // The sound itself is the body here, without a form, so this header has to tell its format.
    const type = audio.type || "audio/webm";
    const answer = await send(
      `/listen?${query}`,
      { Authorization: `Token ${key}`, "Content-Type": type },
      audio,
    );
    const channel = firstOf(memberOf(memberOf(answer, "results"), "channels"));
    return textOf(memberOf(firstOf(memberOf(channel, "alternatives")), "transcript"));
  }
  if (kind === "elevenlabs") {
    const fields = { model_id: model, language_code: language, tag_audio_events: "false" };
    const form = formOf(fields, audio, "voice.webm");
    return textOf(memberOf(await send("/speech-to-text", { "xi-api-key": key }, form), "text"));
  }
  // Every other kind is spoken to in the manner of OpenAI.
  const form = formOf({ model, language }, audio, voiceFileName(audio));
  const answer = await send("/audio/transcriptions", { Authorization: `Bearer ${key}` }, form);
  return textOf(memberOf(answer, "text"));
}

/** Tidy notes made of a dictation, by the person's own language model. */
export async function polishWithOwnKey(text: string, { polish }: VoiceSettings): Promise<string> {
  const { kind, model } = polish;
  const key = polish.apiKey.trim();
  if (!key) throw new Error("Add a polishing API key in Settings → Voice notes.");
  if (!model) throw new Error("Choose a polishing model in Settings → Voice notes.");
  const send = (path: string, headers: Record<string, string>, body: object) =>
    ask(
      polish,
      path,
      { headers: { ...headers, "Content-Type": "application/json" }, body: JSON.stringify(body) },
      "Polishing",
    );
  const said = { role: "user", content: text };

  if (kind === "anthropic") {
    const headers = {
      "x-api-key": key,
      "anthropic-version": "2023-06-01",
      "anthropic-dangerous-direct-browser-access": "true",
    };
    // This API takes the prompt in a field beside the messages and insists on max_tokens.
    const body = { model, max_tokens: longestPolished, system: dictationPolishPrompt, messages: [said] };
    const content = memberOf(await send("/messages", headers, body), "content");
    const parts: unknown[] = Array.isArray(content) ? content : [];
    // Thinking parts may precede the answer, so the first part of type "text" is taken, not the
    // first part.
    return textOf(
      memberOf(
        parts.find((part) => memberOf(part, "type") === "text"),
        "text",
      ),
    );
  }
  // Here the prompt travels as the first message, and the answer is in choices[0].message.content.
  const body = { model, messages: [{ role: "system", content: dictationPolishPrompt }, said] };
  const answer = await send("/chat/completions", { Authorization: `Bearer ${key}` }, body);
  return textOf(memberOf(memberOf(firstOf(memberOf(answer, "choices")), "message"), "content"));
}
