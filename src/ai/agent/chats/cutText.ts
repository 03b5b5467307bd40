const cutNote = /… \(cut: \d+ more characters\)$/;

/** The text, or its beginning with a word on how much was left out. What was cut before stays as it is. */
export function cutText(text: string, limit: number): string {
  if (text.length <= limit || text.replace(cutNote, "").length <= limit) return text;
  return `${text.slice(0, limit)}… (cut: ${text.length - limit} more characters)`;
}
