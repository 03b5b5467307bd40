/** Integrations, their keys and webhooks. */
export const integrationTexts: Record<string, string> = {};
