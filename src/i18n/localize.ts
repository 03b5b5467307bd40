/** The lookup that the interface language brings; English needs none. */
let translate: (text: string) => string | undefined = () => undefined;

/** Sets how texts built in code are translated from now on. */
export function setTranslation(lookup: (text: string) => string | undefined): void {
  translate = lookup;
}

/**
 * A text built in code, in the interface's language: for records, notifications and message boxes.
 * Texts that components draw are translated in the document instead. What people wrote fills the places
 * "{0}" and "{1}", and stays as it is.
 */
export function localize(text: string, ...written: readonly string[]): string {
  const translation = translate(text) ?? text;
  if (written.length === 0) return translation;
  return translation.replace(/\{=?(\d)\}/g, (_place, index: string) => written[Number(index)] ?? "");
}
