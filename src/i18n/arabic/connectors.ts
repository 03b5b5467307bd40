/** Apps that reach the notes, and the page that asks whether they may. */
export const connectorTexts: Record<string, string> = {};
