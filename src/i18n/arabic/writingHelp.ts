/** Writing help at the line being written. */
export const writingHelpTexts: Record<string, string> = {};
