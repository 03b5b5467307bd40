/*
 * Plays through 30 days of study with 60 cards, seven new ones a day at most and an exam at the
 * end, in zones with and without a clock change. A day builds its queue from the data so far,
 * grades a card until it is known, and hands the new data on to the next grade. Along the way it
 * checks the queue, the intervals, the heatmap and the streak.
 */
import { afterEach, expect, test, vi } from "vitest";
import { dayAfter, dayDifference } from "../../../database/engine/modules/dates/calendarDays.ts";
import { paragraph } from "../../../model/workspaceFixture.ts";
import type { CardState } from "../cards/spaceData.ts";
import { studyPages } from "../cards/studyFixture.ts";
import { withGrade } from "./gradeCard.ts";
import { buildReviewQueue } from "./reviewQueue.ts";
import { examCap, type Grade, nextInterval, recallChance } from "./scheduleCard.ts";
import { dayKey } from "./studyDays.ts";
import { heatmapCells, studyStreak } from "./studyFigures.ts";

afterEach(() => vi.unstubAllEnvs());

/** Numbers between 0 and 1 that are the same each time. */
function dice(seed: number): () => number {
  let state = seed;
  return () => {
    // `>>> 0` makes the 32-bit sum unsigned, so the result lies from 0 to just below 1. Seed 7
    // first gives about 0.7985, above 0.7, so the first new card starts out forgotten.
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return state / 2 ** 32;
  };
}

/** Somebody studies at odd hours: right after midnight, right before it, and at noon. */
const hours = ["00:15", "23:50", "12:00", "02:30", "08:00"] as const;

test.each([
  ["Europe/Berlin", "2026-10-10"],
  ["Europe/Berlin", "2026-03-14"],
  // Here the clocks go forward at midnight: one day begins at one o'clock.
  ["America/Sao_Paulo", "2018-10-20"],
  ["America/Sao_Paulo", "2018-02-03"],
  ["Asia/Kolkata", "2026-10-10"],
])("a month of study in %s from %s", (zone, first) => {
  // Must come before the first date, since local times follow the zone.
  vi.stubEnv("TZ", zone);
  const chance = dice(7);
  const begin = new Date(`${first}T00:00`);
  const exam = dayKey(dayAfter(begin, 30).getTime());
  const texts = Array.from({ length: 60 }, (_, at) => paragraph(`b${at}`, `q${at} :: a${at}`));
  const { notes, space: opened } = studyPages({ newPerDay: 7, exam }, texts);
  // Confirms that the month really crosses a clock change, except in Kolkata.
  const offsets = new Set([begin, dayAfter(begin, 30)].map((date) => date.getTimezoneOffset()));
  expect(offsets.size).toBe(zone === "Asia/Kolkata" ? 1 : 2);
  let { data } = opened;
  let grades = 0;

  for (let day = 0; day < 30; day++) {
    // On day 15 from 2018-10-20 this asks for 00:15 on 4 November, which São Paulo skipped, and
    // gets 01:15 of the same day.
    let now = new Date(`${dayKey(dayAfter(begin, day).getTime())}T${hours[day % hours.length]}`).getTime();
    const today = dayKey(now);
    const answered = new Set<string>();
    const dueToday = data.cards.filter(({ due }) => dayKey(due) <= today).map(({ id }) => id);
    const { queue } = buildReviewQueue(notes, { ...opened, data }, now);
    // Every card whose day has come is there, at whatever hour, and no other.
    expect(queue.flatMap(({ state }) => state?.id ?? []).sort()).toEqual(dueToday.sort());
    expect(queue.filter(({ state }) => !state).length).toBeLessThanOrEqual(7);
    for (let { card, state } of queue) {
      let grade: Grade = 1;
      while (grade === 1) {
        const isKnown = chance() < (state ? recallChance(state, now) : 0.7);
        grade = isKnown ? ((2 + Math.floor(chance() * 3)) as Grade) : 1;
        let next: CardState;
        [data, next] = withGrade(data, card.id, grade, now);
        grades++;
        state = next;
        if (grade === 1) continue;
        const cap = examCap(data, now);
        expect(dayDifference(new Date(now), new Date(next.due))).toBe(nextInterval(next.s, 0.9, cap));
        expect(dayAfter(new Date(next.due), 0).getTime()).toBe(next.due);
      }
      expect(answered.has(card.id)).toBe(false);
      answered.add(card.id);
      // Even 60 cards from 23:50 on are done before midnight, so `today` holds for the whole
      // queue.
      now += 1000;
    }
    const cells = heatmapCells(data.days, now);
    expect(cells.find(({ date }) => date === today)?.tooltip).toContain(`${data.days[today]?.n} review`);
    // A gap of one day would make the streak shorter than the number of days with grades.
    expect(studyStreak(data.days, now)).toBe(Object.keys(data.days).length);
  }
  expect(Object.values(data.days).reduce((sum, { n }) => sum + n, 0)).toBe(grades);
  expect(data.cards).toHaveLength(60);
  // Until the exam every card came back.
  expect(Math.min(...data.cards.map(({ reps }) => reps))).toBeGreaterThan(2);
});
