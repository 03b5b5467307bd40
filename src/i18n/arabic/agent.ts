/** What the agent's runs say to people: models, providers and their failures. */
export const agentTexts: Record<string, string> = {};
