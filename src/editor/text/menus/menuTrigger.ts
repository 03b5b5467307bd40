/** What opens an inline menu: "@" for mentions, "+" or "[[" for pages, with what was typed after it. */
export interface MenuTrigger {
  kind: "mention" | "page";
  /** Offset of the trigger in the text. */
  start: number;
  query: string;
}

const mentionTrigger = /(?:^|\s)@([^\s@[\]]{0,24}(?: [^\s@[\]]{0,24})?)$/;
const pageTrigger = /(?:^|\s)(\+|\[\[)((?:[^\s+@[\]][^\n+@[\]]{0,40})?)$/;

/** Reads the trigger that the text in front of the caret ends with. */
export function readMenuTrigger(before: string): MenuTrigger | null {
  const query = mentionTrigger.exec(before)?.[1];
  if (query !== undefined) return { kind: "mention", start: before.length - query.length - 1, query };
  const [, sign = "", title = ""] = pageTrigger.exec(before) ?? [];
  return sign ? { kind: "page", start: before.length - title.length - sign.length, query: title } : null;
}
