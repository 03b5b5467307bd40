/** What `read` finds in a language, which takes long to find out. */
export function rememberByLanguage<Words>(read: (locale?: string) => Words): (locale?: string) => Words {
  const known = new Map<string | undefined, Words>();
  return (locale) => {
    const words = known.get(locale) ?? read(locale);
    known.set(locale, words);
    return words;
  };
}
