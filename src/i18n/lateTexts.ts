import type { TextRoom } from "./textRooms.ts";

/** For a part that may stand on the first screen: the one room of texts that it needs, or that it says nothing. */
export type TextWish = TextRoom | "none";

/** What the interface language brings; English has all its texts in the code. */
let fetchTexts: (wish?: string) => Promise<unknown> | undefined = () => undefined;

/** Sets how texts are fetched from now on. */
export function setTextSource(fetch: typeof fetchTexts): void {
  fetchTexts = fetch;
}

/**
 * Resolves once everything that the interface says can be shown in its language, or the texts of one room. An
 * add-on names itself: it may have none.
 */
export async function textsFor(wish?: TextWish | { addon: string }): Promise<void> {
  await fetchTexts(typeof wish === "object" ? wish.addon : wish);
}
