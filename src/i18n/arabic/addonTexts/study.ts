/** What the add-on "study" says by itself: fetched with it. */
export const studyTexts: Record<string, string> = {};
