/** Services that turn speech into text, or tidy it, for people who bring their own key. */
export interface ProviderPreset<Kind extends string> {
  name: string;
  kind: Kind;
  baseUrl: string;
  model: string;
  /** Where people get a key. */
  keyPage?: string;
}

export type SpeechKind = "openai" | "deepgram" | "elevenlabs";
export type PolishKind = "openai" | "anthropic";

const otherProvider = "Other (OpenAI-compatible)";
const keyPages = {
  openAi: "https://platform.openai.com/api-keys",
  groq: "https://console.groq.com/keys",
} as const;

export const speechProviderPresets = [
  {
    name: "OpenAI",
    kind: "openai",
    baseUrl: "https://api.openai.com/v1",
    model: "gpt-4o-transcribe",
    keyPage: keyPages.openAi,
  },
  {
    name: "Groq",
    kind: "openai",
    baseUrl: "https://api.groq.com/openai/v1",
    model: "whisper-large-v3-turbo",
    keyPage: keyPages.groq,
  },
  {
    name: "Deepgram",
    kind: "deepgram",
    baseUrl: "https://api.deepgram.com/v1",
    model: "nova-3",
    keyPage: "https://console.deepgram.com",
  },
  {
    name: "ElevenLabs",
    kind: "elevenlabs",
    baseUrl: "https://api.elevenlabs.io/v1",
    model: "scribe_v1",
    keyPage: "https://elevenlabs.io/app/settings/api-keys",
  },
  { name: otherProvider, kind: "openai", baseUrl: "", model: "whisper-1" },
] as const satisfies ProviderPreset<SpeechKind>[];

export const polishProviderPresets = [
  {
    name: "OpenAI",
    kind: "openai",
    baseUrl: "https://api.openai.com/v1",
    model: "gpt-4o-mini",
    keyPage: keyPages.openAi,
  },
  {
    name: "Anthropic",
    kind: "anthropic",
    baseUrl: "https://api.anthropic.com/v1",
    model: "claude-haiku-5-5",
    keyPage: "https://console.anthropic.com/settings/keys",
  },
  {
    name: "Google Gemini",
    kind: "openai",
    baseUrl: "https://generativelanguage.googleapis.com/v1beta/openai",
    model: "gemini-2.5-flash",
    keyPage: "https://aistudio.google.com/apikey",
  },
  {
    name: "Groq",
    kind: "openai",
    baseUrl: "https://api.groq.com/openai/v1",
    model: "llama-3.3-70b-versatile",
    keyPage: keyPages.groq,
  },
  {
    name: "OpenRouter",
    kind: "openai",
    baseUrl: "https://openrouter.ai/api/v1",
    model: "openai/gpt-4o-mini",
    keyPage: "https://openrouter.ai/settings/keys",
  },
  { name: otherProvider, kind: "openai", baseUrl: "", model: "" },
] as const satisfies ProviderPreset<PolishKind>[];
