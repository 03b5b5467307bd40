/** Services outside that answer for this server: a language model, and one that turns speech into text. */
export interface ModelSettings {
  /** The provider behind Ruvel AI, in the form of chat completions. */
  ai: {
    url: string;
    key: string;
    buildModel: string;
    editModel: string;
    /** What a request for a searched answer carries besides; null where there is none. */
    search: Record<string, unknown> | null;
    /** Tokens for each person and month. */
    monthlyTokens: number;
    /** Tidy dictations, and long recordings. */
    polishModel: string;
    polishLongModel: string;
  } | null;
  speech: { url: string; key: string; model: string } | null;
  /** Whether the support chat answers by itself. */
  supportChat: boolean;
  /** Opens what only who runs the server may do; empty for nobody. */
  operatorToken: string;
}

interface Environment {
  text(name: string, otherwise?: string): string;
  number(name: string, otherwise: number): number;
  isOn(name: string): boolean;
}

/** Reads the settings of these services. Half of what one needs throws a sentence that names the rest. */
export function readModelSettings({ text, number, isOn }: Environment): ModelSettings {
  /** Whether a service is set up. `others` make no sense without it. */
  const isSetUp = (needed: string[], others: string[] = []) => {
    const given = [...needed, ...others].find((name) => text(name));
    const missing = needed.filter((name) => !text(name)).map((name) => `RUVEL_${name}`);
    if (given && missing.length > 0)
      throw new Error(`RUVEL_${given} needs ${missing.join(" and ")} as well.`);
    return given !== undefined;
  };
  const address = (name: string) => {
    const url = text(name).replace(/\/+$/, "");
    if (/^https?:\/\//.test(url) && URL.canParse(url)) return url;
    throw new Error(`RUVEL_${name} must be an address that begins with http:// or https://.`);
  };
  const hasAi = isSetUp(
    ["AI_URL", "AI_KEY", "AI_BUILD_MODEL"],
    ["AI_EDIT_MODEL", "AI_SEARCH", "AI_MONTHLY_TOKENS", "POLISH_MODEL", "POLISH_LONG_MODEL"],
  );
  const hasSpeech = isSetUp(["SPEECH_URL", "SPEECH_KEY", "SPEECH_MODEL"]);
  const supportChat = isOn("SUPPORT_CHAT");
  if (supportChat && !hasAi) throw new Error("RUVEL_SUPPORT_CHAT needs RUVEL_AI_URL as well.");
  const buildModel = text("AI_BUILD_MODEL");
  return {
    ai: hasAi
      ? {
          url: address("AI_URL"),
          key: text("AI_KEY"),
          buildModel,
          editModel: text("AI_EDIT_MODEL", buildModel),
          search: readSearch(text("AI_SEARCH")),
          monthlyTokens: number("AI_MONTHLY_TOKENS", 0) || Number.POSITIVE_INFINITY,
          polishModel: text("POLISH_MODEL", buildModel),
          polishLongModel: text("POLISH_LONG_MODEL", buildModel),
        }
      : null,
    speech: hasSpeech
      ? { url: address("SPEECH_URL"), key: text("SPEECH_KEY"), model: text("SPEECH_MODEL") }
      : null,
    supportChat,
    operatorToken: text("OPERATOR_TOKEN"),
  };
}

function readSearch(text: string): Record<string, unknown> | null {
  if (!text) return null;
  try {
    const value: unknown = JSON.parse(text);
    if (typeof value === "object" && value !== null && !Array.isArray(value)) return { ...value };
  } catch {
    // Told below.
  }
  throw new Error('RUVEL_AI_SEARCH must be a JSON object, such as {"plugins":[{"id":"web"}]}.');
}
