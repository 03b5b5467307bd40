/*
 * Heads a space with what to do next: how many cards wait, how far off the exam is, and either the
 * minutes a review may take or when the next card returns. Start is left to the caller and is
 * disabled while nothing is due. Focus opens Zen with a timer on the note edited last, or on the
 * space's own page when it has no notes.
 */
import type { Page } from "../../../model/records.ts";
import { Button } from "../../../ui/Button.tsx";
import type { AddonContext } from "../../api/addonApi.ts";
import { type StudySpaceData, statesById } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";
import { type ReviewQueue, reviewEstimate } from "../schedule/reviewQueue.ts";
import { daysToExam, examLabel, nextReviewLabel } from "../schedule/studyDays.ts";
import { latestOf } from "./latestOf.ts";

interface SpaceNowProps {
  context: AddonContext;
  space: StudySpaceRef;
  queue: ReviewQueue;
  notes: readonly Page[];
  now: number;
  onStart(): void;
}

/**
 * The tooltip of the Focus button spells this number out, so the two have to change together.
 */
const focusMinutes = 25;

/** When the next card comes back; undefined when none is waiting. */
function nextDue({ cards }: StudySpaceData, now: number): number | undefined {
  let next: number | undefined;
  // Cards that are due already are passed over, as are suspended ones. With now at 100 and cards
  // due at 90, 150 and 120, the result is 120.
  for (const { due, suspended } of statesById(cards).values())
    if (!suspended && due > now && (next === undefined || due < next)) next = due;
  return next;
}

function whatComes(data: StudySpaceData, due: number, now: number): string {
  if (due > 0) return `About ${reviewEstimate(due)} min`;
  const next = nextDue(data, now);
  // `next` is undefined when no card that is not suspended falls due after now; the invitation to
  // write one then takes its place.
  return next ? nextReviewLabel(next, now) : "Write a card in any note below";
}

/** What to do next in a space. */
export function SpaceNow({ context, space, queue, notes, now, onStart }: SpaceNowProps) {
  const due = queue.queue.length;
  const exam = daysToExam(space.data, now);
  const focus = () => context.enterZen(latestOf(notes)?.id ?? space.pageId, { timer: focusMinutes });
  return (
    <header className="study-now">
      <div>
        <strong>{due > 0 ? `${due} to review` : queue.total > 0 ? "All caught up" : "No cards yet"}</strong>
        <span>
          {exam !== undefined && (
            <>
              {examLabel(exam)}
              {" · "}
            </>
          )}
          {whatComes(space.data, due, now)}
        </span>
      </div>
      <Button
        data-navigates
        data-tip="25 minutes in Zen on your latest note, then a quick recall and a break"
        onClick={focus}
      >
        Focus
      </Button>
      <Button variant="primary" data-navigates disabled={due === 0} onClick={onStart}>
        Start
      </Button>
    </header>
  );
}
