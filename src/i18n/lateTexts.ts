import type { TextRoom } from "./textRooms.ts";

/** Which Arabic texts a part of the interface waits for: those that menus and dialogs share, unless it says more. */
export interface TextWish {
  /** Rooms beyond these. */
  moreTexts?: readonly TextRoom[];
  /** All that it shows, for parts that may stand on the first screen: they need not wait for anything else. */
  onlyTexts?: readonly TextRoom[];
}

/** What the interface language brings; English has all its texts in the code. */
let fetchTexts: (wish: TextWish) => Promise<unknown> | undefined = () => undefined;

/** Sets how texts are fetched from now on. */
export function setTextSource(fetch: typeof fetchTexts): void {
  fetchTexts = fetch;
}

/** Resolves once everything that was wished for can be shown in the interface's language. */
export async function textsFor(wish: TextWish): Promise<void> {
  await fetchTexts(wish);
}
