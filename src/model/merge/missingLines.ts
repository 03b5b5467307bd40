import type { PageVersions, Places } from "./places.ts";
import { tallyWords, textAt } from "./textFlows.ts";

interface Gain {
  id: string;
  text: string;
  words: ReadonlySet<string>;
}

/** The lines that a version changed or added, with the words that they did not have as often. */
function gainsOf(base: Places, side: Places): Gain[] {
  return Array.from(side.keys()).flatMap((id): Gain[] => {
    const [before, text] = [textAt(base, id) ?? "", textAt(side, id) ?? ""];
    if (text === before) return [];
    const known = tallyWords(before);
    const more = Array.from(tallyWords(text)).filter(([word, count]) => count > (known.get(word) ?? 0));
    return [{ id, text, words: new Set(more.map(([word]) => word)) }];
  });
}

/** How much of a line others have taken up. */
function shareIn(gains: readonly Gain[], line: string): number {
  if (gains.some(({ text }) => text.includes(line))) return 1;
  const words = [...tallyWords(line).keys()];
  const found = words.filter((word) => gains.some((gain) => gain.words.has(word)));
  return found.length / Math.max(1, words.length);
}

const holdersIn = (places: Places): ReadonlySet<string> =>
  new Set([
    ...places.keys(),
    ...Array.from(places.values()).flatMap((found) => found.map((place) => place.holderId)),
  ]);

/**
 * A line that one side lacks may have been joined to another, and took its words along. Otherwise it was deleted, or
 * carried to another page, alone or with a block around it. That must not take words which the other side moved
 * between lines: there this side counts as having left the line alone. Only words that were joined to a line of both
 * sides go with their old line, unless a block stands that this side took away around it.
 */
export function withLinesLeftAlone(
  { base, local, remote }: PageVersions,
  merged: () => Places,
): PageVersions {
  const complete = (side: Places, other: Places): Places => {
    const missing = Array.from(base.keys()).filter((id) => !side.has(id) && textAt(base, id)?.trim());
    if (missing.length === 0) return side;
    const here = gainsOf(base, side);
    const there = gainsOf(base, other).filter(({ id }) => side.has(id));
    const [held, standing] = [holdersIn(side), holdersIn(merged())];
    const isTakenAlong = (id: string) => {
      const holderId = base.get(id)?.[0]?.holderId ?? "";
      return !held.has(holderId) && standing.has(holderId);
    };
    const leftAlone = missing.filter((id) => {
      const line = textAt(base, id)?.trim() ?? "";
      if (shareIn(here, line) >= 0.5) return false;
      return other.has(id) || shareIn(there, line) < 1 || isTakenAlong(id);
    });
    return new Map([...side, ...Array.from(leftAlone, (id) => [id, base.get(id) ?? []] as const)]);
  };
  return { base, local: complete(local, remote), remote: complete(remote, local) };
}
