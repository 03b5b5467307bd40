const paintingFunction =
  /^(?:(?:repeating-)?(?:linear|radial|conic)-gradient|rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|calc)$/i;

/**
 * A cover that is no picture, as a background; undefined for anything but colours and gradients. Covers
 * come with other people's pages, and an address in one would tell them who looks at it.
 */
export function coverBackground(cover: string): string | undefined {
  if (!/^[\w#%.,()+\-/\s]+$/.test(cover)) return undefined;
  const functions = [...cover.matchAll(/([\w-]*)\(/g)].map((match) => match[1] ?? "");
  return functions.every((name) => paintingFunction.test(name)) ? cover : undefined;
}
