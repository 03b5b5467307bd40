import type { PageVersions, Places } from "./places.ts";
import { tallyWords, textAt } from "./textFlows.ts";

interface Gains {
  /** The changed lines, one below the other. */
  text: string;
  words: ReadonlySet<string>;
}

/** What a version has in lines that it changed or added, with the words that they did not have as often. */
function gainsOf(base: Places, side: Places, isAsked: (id: string) => boolean = () => true): Gains {
  const lines: string[] = [];
  const words = new Set<string>();
  for (const [id, [place]] of side) {
    if (place?.block === base.get(id)?.[0]?.block) continue;
    const [before, text] = [textAt(base, id) ?? "", textAt(side, id) ?? ""];
    if (text === before || !isAsked(id)) continue;
    lines.push(text);
    const known = tallyWords(before);
    for (const [word, count] of tallyWords(text)) if (count > (known.get(word) ?? 0)) words.add(word);
  }
  return { text: lines.join("\n"), words };
}

/** How much of a line others have taken up. */
function shareIn(gains: Gains, line: string): number {
  if (gains.text.includes(line)) return 1;
  const words = [...tallyWords(line).keys()];
  return words.filter((word) => gains.words.has(word)).length / Math.max(1, words.length);
}

const knownHolders = new WeakMap<Places, ReadonlySet<string>>();

/** Everything in a version that holds blocks, or could. */
function holdersIn(places: Places): ReadonlySet<string> {
  const known = knownHolders.get(places);
  if (known) return known;
  const holders = new Set([
    ...places.keys(),
    ...Array.from(places.values()).flatMap((found) => found.map((place) => place.holderId)),
  ]);
  knownHolders.set(places, holders);
  return holders;
}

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
    const there = gainsOf(base, other, (id) => side.has(id));
    const isTakenAlong = (id: string) => {
      const holderId = base.get(id)?.[0]?.holderId ?? "";
      return holderId !== "" && !holdersIn(side).has(holderId) && holdersIn(merged()).has(holderId);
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
