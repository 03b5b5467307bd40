/** Services that turn speech into text, or tidy it, for people who bring their own key. */
export interface ProviderPreset<Kind extends string> {
  name: string;
  kind: Kind;
  baseUrl: string;
  model: string;
}

export type SpeechKind = "openai" | "deepgram" | "elevenlabs";
export type PolishKind = "openai" | "anthropic";

const otherProvider = "Other (OpenAI-compatible)";

export const speechProviderPresets = [
  { name: "OpenAI", kind: "openai", baseUrl: "https://api.openai.com/v1", model: "gpt-4o-transcribe" },
  {
    name: "Groq",
    kind: "openai",
    baseUrl: "https://api.groq.com/openai/v1",
    model: "whisper-large-v3-turbo",
  },
  { name: "Deepgram", kind: "deepgram", baseUrl: "https://api.deepgram.com/v1", model: "nova-3" },
  { name: "ElevenLabs", kind: "elevenlabs", baseUrl: "https://api.elevenlabs.io/v1", model: "scribe_v1" },
  { name: otherProvider, kind: "openai", baseUrl: "", model: "whisper-1" },
] as const satisfies ProviderPreset<SpeechKind>[];

export const polishProviderPresets = [
  { name: "OpenAI", kind: "openai", baseUrl: "https://api.openai.com/v1", model: "gpt-4o-mini" },
  {
    name: "Anthropic",
    kind: "anthropic",
    baseUrl: "https://api.anthropic.com/v1",
    model: "claude-haiku-5-5",
  },
  {
    name: "Google Gemini",
    kind: "openai",
    baseUrl: "https://generativelanguage.googleapis.com/v1beta/openai",
    model: "gemini-2.5-flash",
  },
  {
    name: "Groq",
    kind: "openai",
    baseUrl: "https://api.groq.com/openai/v1",
    model: "llama-3.3-70b-versatile",
  },
  {
    name: "OpenRouter",
    kind: "openai",
    baseUrl: "https://openrouter.ai/api/v1",
    model: "openai/gpt-4o-mini",
  },
  { name: otherProvider, kind: "openai", baseUrl: "", model: "" },
] as const satisfies ProviderPreset<PolishKind>[];

/** An address without blanks around it and slashes at its end. */
export function trimBaseUrl(address: string): string {
  return address.trim().replace(/\/+$/, "");
}
