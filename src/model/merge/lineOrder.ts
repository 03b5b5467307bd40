import type { TextBlock } from "../records.ts";
import type { Places } from "./places.ts";
import { textAt, textBlock } from "./textFlows.ts";
import { isWord, lineMark, textTokens } from "./textTokens.ts";

/**
 * The lines of the base, by their ids: from top to bottom, but those that one side joined behind each other. In
 * this order the text of each version can be read as one.
 */
export function orderLines(flow: ReadonlySet<string>, base: Places, sides: readonly Places[]): string[] {
  const order = Array.from(base.keys()).filter((id) => flow.has(id));
  const homes = new Map<string, string | null>();
  for (const id of order) {
    for (const word of new Set(textTokens(textAt(base, id) ?? "").filter(isWord))) {
      homes.set(word, homes.has(word) ? null : id);
    }
  }
  for (const side of sides) {
    /** The line that has most words of each line of the base. */
    const hosts = new Map<string, { id: string; words: number }>();
    const inLines = Array.from(flow, (id) => {
      const found = textTokens(textAt(side, id) ?? "").flatMap((word) => homes.get(word) ?? []);
      const counts = new Map<string, number>();
      for (const home of found) counts.set(home, (counts.get(home) ?? 0) + 1);
      for (const [home, words] of counts) {
        if (words > (hosts.get(home)?.words ?? 0)) hosts.set(home, { id, words });
      }
      return { id, found };
    });
    for (const { id, found } of inLines) {
      const joined = [...new Set(found)].filter((home) => hosts.get(home)?.id === id);
      for (const [index, home] of joined.entries()) {
        const above = joined[index - 1];
        if (above === undefined || order.indexOf(above) < order.indexOf(home)) continue;
        order.splice(order.indexOf(home), 1);
        order.splice(order.indexOf(above) + 1, 0, home);
      }
    }
  }
  return order;
}

/** The lines of a version in the order in which their words stand in the lines of the base. */
export function linesInOrder(
  version: Places,
  base: Places,
  order: readonly string[],
  flow: ReadonlySet<string>,
): TextBlock[] {
  const firstPlaces = new Map<string, number>();
  let place = 0;
  for (const id of order) {
    firstPlaces.set(lineMark(id), place++);
    for (const token of textTokens(textAt(base, id) ?? "")) {
      if (isWord(token) && !firstPlaces.has(token)) firstPlaces.set(token, place++);
    }
  }
  let above = -1;
  const placed = Array.from(version.keys()).flatMap((id) => {
    const line = flow.has(id) ? textBlock(version.get(id)?.[0]?.block) : undefined;
    if (!line) return [];
    const words = [lineMark(id), ...textTokens(line.content)];
    above = words.map((word) => firstPlaces.get(word)).find((found) => found !== undefined) ?? above;
    return [{ line, place: above }];
  });
  return placed.sort((a, b) => a.place - b.place).map(({ line }) => line);
}
