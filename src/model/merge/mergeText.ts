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

/**
 * Joins two edits of one text against the text both began from. What two people write at the same place
 * stands there one after the other. Edits that overlap, or begin alike at the same place, cannot be told
 * apart: the local one stays.
 */
export function mergeText(base: string, local: string, remote: string): string {
  if (local === remote || remote === base) return local;
  if (local === base) return remote;
  const [first, second] = [diffRegion(base, local), diffRegion(base, remote)].sort(
    (a, b) => a.start - b.start || a.end - b.end,
  );
  if (!first || !second || first.end > second.start) return local;
  const beginAlike = first.text !== "" && first.text.charAt(0) === second.text.charAt(0);
  if (first.end === second.start && beginAlike) return local;
  return (
    base.slice(0, first.start) +
    first.text +
    base.slice(first.end, second.start) +
    second.text +
    base.slice(second.end)
  );
}
