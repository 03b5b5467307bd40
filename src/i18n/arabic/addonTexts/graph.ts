/** What the add-on "graph" says by itself: fetched with it. */
export const graphTexts: Record<string, string> = {};
