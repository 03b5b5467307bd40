/** What the add-on "modules" says by itself: fetched with it. */
export const moduleTexts: Record<string, string> = {};
