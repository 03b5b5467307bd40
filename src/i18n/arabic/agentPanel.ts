/** The agent's panel, its cards, and the first build of a workspace. */
export const agentPanelTexts: Record<string, string> = {};
