import { type Hunk, isBlank, placesAfter } from "./diffTokens.ts";

type Tokens = readonly string[];
type Diff = (a: Tokens, b: Tokens) => Hunk[];

/** One side's version of a text, with what turned the base into it. */
export class TextVersion {
  readonly tokens: Tokens;
  hunks: Hunk[];
  /** Tokens that the other side wrote as well. */
  readonly isShared: Uint8Array;
  readonly #base: Tokens;
  /** The place of each token of the base in here, or -1. */
  readonly #places: Int32Array;
  /** The place of each token from here in the other version, or -1. */
  readonly #across: Int32Array;

  private constructor(base: Tokens, tokens: Tokens, hunks: Hunk[], across: Int32Array) {
    this.#base = base;
    this.tokens = tokens;
    this.hunks = hunks;
    this.#places = placesAfter(base.length, hunks);
    this.#across = across;
    this.isShared = new Uint8Array(tokens.length);
  }

  static pair(base: Tokens, local: Tokens, remote: Tokens, diff: Diff): [TextVersion, TextVersion] {
    const between = diff(local, remote);
    const back = between.map(({ start, end, from, to }) => ({ start: from, end: to, from: start, to: end }));
    return [
      new TextVersion(base, local, diff(base, local), placesAfter(local.length, between)),
      new TextVersion(base, remote, diff(base, remote), placesAfter(remote.length, back)),
    ];
  }

  /** The changes whose words the other side wrote as well. */
  #knownTo(other: TextVersion): Hunk[] {
    const isWritten = new Uint8Array(other.tokens.length);
    for (const { from, to } of other.hunks) isWritten.fill(1, from, to);
    const isThere = (place: number) => isWritten[this.#across[place] as number] === 1;
    const isAnchored = this.#anchors(other);
    return this.hunks.filter(({ start, end, from, to }) => {
      if (!isAnchored(start, end)) return false;
      const written = this.tokens.slice(from, to);
      const isOnlyBlank = written.every(isBlank);
      return written.every((token, index) => (!isOnlyBlank && isBlank(token)) || isThere(from + index));
    });
  }

  /**
   * Tells of a stretch of the base whether the nearest words around it that both sides kept were found again
   * when the two were compared: else they were laid askew, and equal words say nothing.
   */
  #anchors(other: TextVersion): (start: number, end: number) => boolean {
    const { length } = this.#base;
    const [before, after] = [new Uint8Array(length + 1).fill(1), new Uint8Array(length + 1).fill(1)];
    const judge = (index: number, neighbour: number | undefined): number => {
      const [here, there] = [this.#places[index] as number, other.#places[index] as number];
      if (here === -1 || there === -1 || isBlank(this.#base[index])) return neighbour ?? 1;
      return this.#across[here] === there ? 1 : 0;
    };
    for (let index = 0; index < length; index++) before[index + 1] = judge(index, before[index]);
    for (let index = length - 1; index >= 0; index--) after[index] = judge(index, after[index + 1]);
    return (start, end) => before[start] === 1 && after[end] === 1;
  }

  /** Whether the other side's changes are all among the changes here, as after a merge. */
  hasAll(other: TextVersion): boolean {
    const isGone = (place: number, index: number) => place === -1 || isBlank(this.#base[index]);
    return (
      other.#knownTo(this).length === other.hunks.length &&
      other.hunks.every(({ start, end }) =>
        this.#places.subarray(start, end).every((place, index) => isGone(place, start + index)),
      )
    );
  }

  /** Leaves out the words that the other side has as well: they would stand there twice. */
  forgetKnown(other: TextVersion): void {
    for (const hunk of this.#knownTo(other)) {
      for (const place of this.#across.subarray(hunk.from, hunk.to)) {
        if (place !== -1) other.isShared[place] = 1;
      }
      hunk.to = hunk.from;
    }
    this.hunks = this.hunks.filter(({ start, end, from, to }) => start < end || from < to);
  }
}
