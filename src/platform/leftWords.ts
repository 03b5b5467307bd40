/** What a closing window left of its last changes, until somebody joins it with the stored notes. */
export interface LeftWords {
  /** Names this state among the saves. */
  save: string;
  /** JSON of `store/device/lastWords.ts`. */
  text: string;
}

/**
 * Whether a save goes on from the stored state, given their trails. Between the two there may only be words that
 * windows left, and what was joined from these.
 */
export function goesOnFrom(
  trail: readonly string[],
  stored: string | undefined,
  isLeft: (save: string) => boolean,
): boolean {
  const at = stored === undefined ? trail.length : trail.indexOf(stored, 1);
  const isPart = (save: string) => isLeft(save) || (stored !== undefined && save.endsWith(`+${stored}`));
  return at > 0 && trail.slice(1, at).every(isPart);
}
