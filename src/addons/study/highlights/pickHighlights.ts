import { dayNumber } from "../../../database/engine/modules/dates/calendarDays.ts";
import { fnv1a } from "../../../model/fnv1a.ts";
import type { Workspace } from "../../../model/records.ts";
import type { HighlightPreference } from "../cards/spaceData.ts";
import { studySpaces } from "../cards/studySpaces.ts";
import { collectPassages, type Passage } from "./passages.ts";

export type HighlightPreferences = ReadonlyMap<string, HighlightPreference>;

/** How often passages come back, by the id of their block. Where spaces differ, the later counts. */
export const highlightPreferences = (workspace: Workspace): HighlightPreferences =>
  new Map(studySpaces(workspace).flatMap(({ data }) => Object.entries(data.hl ?? {})));

/** The candidates in the order of one round. Each round is a shuffle of its own, the same on every device. */
function shuffled<Item extends { id: string }>(candidates: readonly Item[], round: number): Item[] {
  return candidates
    .map((item) => ({ item, place: fnv1a(`${item.id}:${round}`) }))
    .sort((a, b) => a.place - b.place)
    .map(({ item }) => item);
}

/** Those that come back less often do so in every third round. */
const lessOften = 3;

/**
 * The passages of a day. The days walk through one shuffle of all passages after the other, so that everything has
 * its turn.
 */
export function pickHighlights<Item extends { id: string }>(
  passages: readonly Item[],
  day: number,
  preferences: HighlightPreferences,
  most = 5,
): Item[] {
  // A note can belong to two spaces, one inside the other.
  const unique = new Map(passages.map((item) => [item.id, item]));
  const candidates = [...unique.values()].filter(({ id }) => preferences.get(id) !== "hide");
  const count = Math.min(most, candidates.length);
  const rounds = new Map<number, Item[]>();
  const picks = new Set<Item>();
  for (let step = 0; step < 4 * count && picks.size < count; step++) {
    const position = day * count + step;
    const round = Math.floor(position / candidates.length);
    const order = rounds.get(round) ?? shuffled(candidates, round);
    rounds.set(round, order);
    const item = order[position - round * candidates.length] as Item;
    if (round % lessOften === 0 || preferences.get(item.id) !== "less") picks.add(item);
  }
  return [...picks];
}

export const todaysHighlights = (workspace: Workspace, now: number, unlocked = false, most = 5): Passage[] =>
  pickHighlights(
    collectPassages(workspace, unlocked),
    dayNumber(new Date(now)),
    highlightPreferences(workspace),
    most,
  );
