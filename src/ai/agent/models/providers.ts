import type { ModelUsage } from "../agentRecords.ts";

/*
 * Everything that is known of single providers of models: addresses, models and prices.
 */

/** A provider that the settings offer. */
export interface AgentProviderPreset {
  name: string;
  kind: "anthropic" | "openai";
  /** Empty where the person types it. */
  baseUrl: string;
  model: string;
  /** A cheaper model for changes. */
  editModel?: string;
  /** Where people get a key. */
  keyPage?: string;
}

/** The first one is where people begin. */
export const agentProviderPresets = [
  {
    name: "Claude (Anthropic)",
    kind: "anthropic",
    baseUrl: "https://api.anthropic.com/v1",
    model: "claude-sonnet-5-5",
    keyPage: "https://console.anthropic.com/settings/keys",
  },
  {
    name: "ChatGPT (OpenAI)",
    kind: "openai",
    baseUrl: "https://api.openai.com/v1",
    model: "gpt-6.1-terra",
    editModel: "gpt-6-luna",
    keyPage: "https://platform.openai.com/api-keys",
  },
  {
    name: "Gemini (Google)",
    kind: "openai",
    baseUrl: "https://generativelanguage.googleapis.com/v1beta/openai",
    model: "gemini-4-hydrogen",
    keyPage: "https://aistudio.google.com/apikey",
  },
  {
    name: "Kimi (Moonshot)",
    kind: "openai",
    baseUrl: "https://api.moonshot.ai/v1",
    model: "kimi-k2.6",
    keyPage: "https://platform.moonshot.ai/console/api-keys",
  },
  {
    name: "DeepSeek",
    kind: "openai",
    baseUrl: "https://api.deepseek.com/v1",
    model: "deepseek-v4-pro",
    keyPage: "https://platform.deepseek.com/api_keys",
  },
  {
    name: "Grok (xAI)",
    kind: "openai",
    baseUrl: "https://api.x.ai/v1",
    model: "grok-4",
    keyPage: "https://console.x.ai",
  },
  {
    name: "OpenRouter",
    kind: "openai",
    baseUrl: "https://openrouter.ai/api/v1",
    model: "openai/gpt-6.1-terra",
    editModel: "openai/gpt-6-luna",
    keyPage: "https://openrouter.ai/settings/keys",
  },
  { name: "Other (OpenAI-compatible)", kind: "openai", baseUrl: "", model: "" },
] as const satisfies readonly AgentProviderPreset[];

/** The provider that the server offers itself. */
export const hostedProvider = "Ruvel AI";

type Company = "anthropic" | "openai" | "gemini" | "moonshot" | "deepseek" | "xai" | "openrouter";

const hosts: Readonly<Record<string, Company>> = {
  "api.anthropic.com": "anthropic",
  "api.openai.com": "openai",
  "generativelanguage.googleapis.com": "gemini",
  "api.moonshot.ai": "moonshot",
  "api.deepseek.com": "deepseek",
  "api.x.ai": "xai",
  "openrouter.ai": "openrouter",
};

/** The address without blanks around it and slashes at its end. */
export const trimBaseUrl = (baseUrl: string): string => baseUrl.trim().replace(/\/+$/, "");

/** An address without a host would lead to Ruvel's own server, and the key with it. */
export const isProviderAddress = (baseUrl: string): boolean =>
  /^https?:\/\//i.test(baseUrl.trim()) && URL.canParse(baseUrl.trim());

/** Whose address it is; undefined for all others. */
export const companyAt = (baseUrl: string): Company | undefined =>
  URL.canParse(baseUrl.trim()) ? hosts[new URL(baseUrl.trim()).host] : undefined;

/** The small model for writing help of those who have chosen none. */
export const quickModels: { readonly [Name in Company]?: string } = { anthropic: "claude-haiku-5-5" };

/** How a provider searches the web when it is asked one question. */
export type WebSearchRoute = "ruvel" | "openai" | "gemini" | "openrouter";

export const webSearchRoutes: { readonly [Name in Company]?: WebSearchRoute } = {
  openai: "openai",
  xai: "openai",
  gemini: "gemini",
  openrouter: "openrouter",
};

/** Dollars for a million tokens. */
const modelPrices: Readonly<Record<string, { input: number; output: number; cacheRead: number }>> = {
  "claude-fable-5-2": { input: 8, output: 40, cacheRead: 0.2 },
  "claude-opus-5-5": { input: 4, output: 20, cacheRead: 0.2 },
  "claude-sonnet-5-5": { input: 2, output: 10, cacheRead: 0.1 },
  "claude-haiku-5-5": { input: 0.1, output: 0.5, cacheRead: 0.01 },
};
/** Of the price for input. */
const cacheWriteFactor = 1.25;
const webSearchPrice = 0.01;

/** The dollars that a reply cost; undefined for models without a price here. */
export function replyCost(model: string, usage: ModelUsage): number | undefined {
  const prices = modelPrices[model.trim()];
  if (!prices) return undefined;
  const { input = 0, output = 0, cacheRead = 0, cacheWrite = 0, webSearches = 0 } = usage;
  const tokens =
    input * prices.input +
    output * prices.output +
    cacheRead * prices.cacheRead +
    cacheWrite * prices.input * cacheWriteFactor;
  return tokens / 1_000_000 + webSearchPrice * webSearches;
}

/** Ids of models that do something else than talk. */
export const nonChatModelPattern =
  /embed|tts|whisper|transcribe|dall-e|image|moderation|davinci|babbage|aqa/i;
