/** The stretch of a text that another one replaced. */
export interface DiffRegion {
  start: number;
  end: number;
  text: string;
}

const isHighSurrogate = (text: string, index: number) => /[\uD800-\uDBFF]/.test(text.charAt(index));

/** What turned one text into the other, as one replaced stretch that never cuts a character in two. */
export function diffRegion(base: string, changed: string): DiffRegion {
  const shorter = Math.min(base.length, changed.length);
  let prefix = 0;
  while (prefix < shorter && base.charCodeAt(prefix) === changed.charCodeAt(prefix)) prefix++;
  if (prefix > 0 && isHighSurrogate(base, prefix - 1)) prefix--;

  let suffix = 0;
  const room = shorter - prefix;
  while (
    suffix < room &&
    base.charCodeAt(base.length - 1 - suffix) === changed.charCodeAt(changed.length - 1 - suffix)
  ) {
    suffix++;
  }
  // The shared end must not begin with the second half of a character whose first half differs.
  if (suffix > 0 && isHighSurrogate(base, base.length - suffix - 1)) suffix--;
  return { start: prefix, end: base.length - suffix, text: changed.slice(prefix, changed.length - suffix) };
}
