/** File blocks made by "Voice note": they begin to record when they are first shown. */
export const freshFileBlockIds = new Set<string>();
