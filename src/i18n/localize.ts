/** The lookup that the interface language brings; English needs none. */
let translate: (text: string) => string | undefined = () => undefined;

/** Sets how texts built in code are translated from now on. */
export function setTranslation(lookup: (text: string) => string | undefined): void {
  translate = lookup;
}

/**
 * A text built in code, in the interface's language: for records, notifications and message boxes.
 * Texts that components draw are translated in the document instead.
 */
export function localize(text: string): string {
  return translate(text) ?? text;
}
