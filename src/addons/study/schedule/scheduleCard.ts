import { dayAfter } from "../../../database/engine/modules/dates/calendarDays.ts";
import type { CardState, StudySpaceData } from "../cards/spaceData.ts";
import { daysToExam } from "./studyDays.ts";

/*
 * The Free Spaced Repetition Scheduler, version 4.5, with its published parameters. After each grade it says how long
 * a card will be remembered, and so when it should come back.
 */

export type Grade = 1 | 2 | 3 | 4;

export const reviewGrades: readonly { grade: Grade; label: string }[] = [
  { grade: 1, label: "Again" },
  { grade: 2, label: "Hard" },
  { grade: 3, label: "Good" },
  { grade: 4, label: "Easy" },
];

/** Days of stability after the first grade, from "Again" to "Easy". */
const firstStability: Readonly<Record<Grade, number>> = { 1: 0.4872, 2: 1.4003, 3: 3.7145, 4: 13.8206 };
const firstDifficulty = { ofGood: 5.1618, perGrade: 1.2298 };
const difficulty = { perGrade: 0.8975, pullToEasy: 0.031 };
const recalled = { growth: 1.6474, byStability: 0.1367, byForgetting: 1.0461, hard: 0.2272, easy: 2.8755 };
const forgotten = { scale: 2.1072, byDifficulty: 0.0793, byStability: 0.3246, byForgetting: 1.587 };

const dayLength = 86_400_000;
const againDelay = 5 * 60_000;
const longestInterval = 36_500;
const decay = -0.5;
/** Makes the chance of recall 90 % when as many days have passed as the card is stable. */
const factor = 19 / 81;

/** The chance to remember a card after some days. */
export const retrievability = (days: number, stability: number): number =>
  (1 + (factor * days) / stability) ** decay;

/** The same for a card as it stands; a clock that was set back counts as no time. */
export const recallChance = ({ last, s }: CardState, now: number): number =>
  retrievability(Math.max(0, now - last) / dayLength, s);

const inRange = (value: number) => Math.min(10, Math.max(1, value));

export const initialDifficulty = (grade: Grade): number =>
  inRange(firstDifficulty.ofGood - (grade - 3) * firstDifficulty.perGrade);

function nextDifficulty(d: number, grade: Grade): number {
  const { perGrade, pullToEasy } = difficulty;
  return inRange(pullToEasy * initialDifficulty(4) + (1 - pullToEasy) * (d - perGrade * (grade - 3)));
}

function nextStability(state: CardState, grade: Grade, now: number): number {
  const { s, d } = state;
  const lapse = 1 - recallChance(state, now);
  if (grade === 1) {
    const { scale, byDifficulty, byStability, byForgetting } = forgotten;
    const after = scale * d ** -byDifficulty * ((s + 1) ** byStability - 1) * Math.exp(byForgetting * lapse);
    return Math.min(s, after);
  }
  const { growth, byStability, byForgetting, hard, easy } = recalled;
  const byGrade = { 2: hard, 3: 1, 4: easy }[grade];
  const gain = Math.exp(growth) * (11 - d) * s ** -byStability * (Math.exp(byForgetting * lapse) - 1);
  return s * (1 + gain * byGrade);
}

/** After how many days a card is due, when so large a share of cards is to be remembered then. */
export function nextInterval(stability: number, retention: number, cap = longestInterval): number {
  const days = Math.round((stability / factor) * (retention ** (1 / decay) - 1));
  return Math.min(Math.max(1, days), cap, longestInterval);
}

/** The state of a card after a grade; without one before, or with one that has no grades, the card is new. */
export function scheduleCard(
  state: CardState | undefined,
  cardId: string,
  grade: Grade,
  now: number,
  retention = 0.9,
  cap?: number,
): CardState {
  const known = state && state.reps > 0 ? state : undefined;
  const s = known ? nextStability(known, grade, now) : firstStability[grade];
  // Whole days by the calendar: the card waits for the first review of that morning, also when the clocks change.
  const due =
    grade === 1 ? now + againDelay : dayAfter(new Date(now), nextInterval(s, retention, cap)).getTime();
  return {
    id: cardId,
    version: (state?.version ?? 0) + 1,
    due,
    s,
    d: known ? nextDifficulty(known.d, grade) : initialDifficulty(grade),
    reps: (state?.reps ?? 0) + 1,
    lapses: (state?.lapses ?? 0) + (known && grade === 1 ? 1 : 0),
    last: now,
    ...(state?.suspended && { suspended: true }),
  };
}

/** The longest interval in days while an exam is ahead: until then every card comes back at least twice. */
export function examCap(data: StudySpaceData, now: number): number | undefined {
  const days = daysToExam(data, now);
  return days && Math.ceil(days / 2);
}

/** How long each grade, from "Again" to "Easy", would keep a card away, in milliseconds. */
export const intervalPreviews = (
  state: CardState | undefined,
  now: number,
  retention = 0.9,
  cap?: number,
): number[] => reviewGrades.map(({ grade }) => scheduleCard(state, "", grade, now, retention, cap).due - now);

/** A stretch of time as it stands below a grade: "5m", "9h", "3d", "2mo", "1.1y". */
export function intervalLabel(milliseconds: number): string {
  const minutes = milliseconds / 60_000;
  if (minutes < 60) return `${Math.round(minutes)}m`;
  if (minutes < 1440) return `${Math.round(minutes / 60)}h`;
  const days = minutes / 1440;
  if (days < 31) return `${Math.round(days)}d`;
  return days < 365 ? `${Math.round(days / 30)}mo` : `${(days / 365).toFixed(1)}y`;
}
