/** Dictation, recordings, meetings and their settings. */
export const voiceTexts: Record<string, string> = {};
