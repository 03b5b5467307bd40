import { type HiddenPair, hiddenPairs, hiddenSpans } from "./hiddenSpans.ts";

/** A stored text after a change that touched nothing but what people see. */
export interface ChangedText {
  text: string;
  caret: number;
  /** Marks and links that lost all their characters, and their markers with them. */
  emptied: ReadonlySet<HiddenPair>;
  /** Where each offset of the old text has moved. */
  moved: ArrayLike<number>;
}

const [shown, hidden, gone] = [0, 1, 2];

/** Puts a piece in the place of what people see between two offsets, and leaves every marker as it is. */
export function changeInPlace(text: string, from: number, to: number, piece: string): ChangedText {
  const state = new Uint8Array(text.length);
  for (const span of hiddenSpans(text)) state.fill(hidden, span.start, span.end);
  for (let at = from; at < to; at++) if (state[at] === shown) state[at] = gone;
  const firstGone = state.indexOf(gone);
  const place = firstGone === -1 ? from : firstGone;

  const emptied = new Set<HiddenPair>();
  for (const pair of firstGone === -1 ? [] : hiddenPairs(text)) {
    const { open, close } = pair;
    const takesPiece = piece !== "" && open.end <= place && place <= close.start;
    if (takesPiece || state.subarray(open.end, close.start).includes(shown)) continue;
    emptied.add(pair);
    for (const span of [open, close]) state.fill(gone, span.start, span.end);
  }

  let changed = "";
  let caret = 0;
  const moved = new Uint32Array(text.length + 1);
  for (let at = 0; at <= text.length; at++) {
    if (at === place) {
      changed += piece;
      caret = changed.length;
    }
    moved[at] = changed.length;
    if (state[at] !== gone) changed += text.charAt(at);
  }
  return { text: changed, caret, emptied, moved };
}

/** Whether marks and links of the old text still stand in the changed one, each around its own words. */
export function keepsPairs(pairs: readonly HiddenPair[], { text, moved, emptied }: ChangedText): boolean {
  const now = new Map(hiddenPairs(text).map((pair) => [pair.open.start, pair]));
  return pairs.every((old) => {
    const pair = now.get(moved[old.open.start] ?? -1);
    const isSame =
      pair?.mark === old.mark &&
      pair?.open.end === (moved[old.open.end - 1] ?? 0) + 1 &&
      pair.close.start === moved[old.close.start];
    return isSame || emptied.has(old);
  });
}
