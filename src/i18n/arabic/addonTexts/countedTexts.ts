/** How a word is bent by its number: one, two, a few, many; hundreds are bent like one. "#" is the number. */
export type Forms = readonly [one: string, two: string, few: string, many: string, hundred: string];

export function formFor(count: number, [one, two, few, many, hundred]: Forms): string {
  if (count === 1) return one;
  if (count === 2) return two;
  const rest = count % 100;
  if (rest > 10) return many;
  return rest > 2 || count === 0 ? few : hundred;
}

/** Most numbers take one form; those that do not have entries of their own, as far as such numbers come up. */
const ownCounts = Array.from({ length: 411 }, (_, count) => count).filter((count) => count % 100 <= 10);

/** The entries of a text that counts, such as "# days left". */
export function countedTexts(text: string, forms: Forms): Record<string, string> {
  const keyFor = (count: number) =>
    (count === 1
      ? text.replace(
          /(day|week|month|hour|row|card|spot|page|database|relation|rollup|formula|view|module|block)s/,
          "$1",
        )
      : text
    ).replace("#", `${count}`);
  const own = ownCounts.map((count) => [keyFor(count), formFor(count, forms).replace("#", `${count}`)]);
  return { [text.replace("#", "{0}")]: forms[3].replace("#", "{0}"), ...Object.fromEntries(own) };
}
