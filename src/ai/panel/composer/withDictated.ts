/** A text with dictated words behind it. */
export const withDictated = (text: string, words: string): string =>
  text === "" || /\s$/.test(text) ? text + words : `${text} ${words}`;
