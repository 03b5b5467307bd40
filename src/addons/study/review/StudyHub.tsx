/*
 * Lists the study spaces with their cards and what is due, and starts the review of one or of all.
 * Spaces, counts and the sum in the headline are worked out anew at each render from the snapshot
 * and the time; only whether the form for a new space is open is kept here. The passages of the
 * day need at least one space. Until there is one, the ways to write a card stand in their place,
 * unless the form is open.
 */
import { ArrowRight, Plus } from "lucide-react";
import { useState } from "react";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { Button } from "../../../ui/Button.tsx";
import type { AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { useTicker } from "../../api/useTicker.ts";
import { studySpaces } from "../cards/studySpaces.ts";
import { HighlightsSection } from "../highlights/HighlightsSection.tsx";
import { buildReviewQueue, reviewEstimate } from "../schedule/reviewQueue.ts";
import { screenPeriod } from "../screenPeriod.ts";
import { CreateSpaceForm } from "./CreateSpaceForm.tsx";
import { HowToCards } from "./HowToCards.tsx";
import type { SpacePlace } from "./openReview.ts";
import { spaceKindOf } from "./spaceKinds.ts";
import "./hub.css";

interface StudyHubProps {
  context: AddonContext;
  /** Begins the review of one space, or of all. */
  onStart(only?: SpacePlace): void;
}

const countedCards = (count: number) => (count === 1 ? "1 card" : `${count} cards`);

/**
 * No spaces must be asked first: nothing is due then either, and the words would claim that all is
 * caught up.
 */
function summary(spaces: number, due: number): string {
  if (spaces === 0) return "Notes you write become cards you remember.";
  return due > 0 ? `${due} to review · about ${reviewEstimate(due)} min` : "All caught up for today";
}

/** Every study space with what is due, and the passages of the day. */
export function StudyHub({ context, onStart }: StudyHubProps) {
  const snapshot = useSnapshot(context, screenPeriod);
  // Renders again as the minutes pass, so that cards that fall due while the hub is open turn up
  // without a change in the notes.
  const now = useTicker("minute").getTime();
  const [isCreating, setCreating] = useState(false);
  // Stays below the hooks: React needs the same hooks in the same order at every render, and the
  // snapshot can be missing at one and there at the next.
  if (!snapshot) return <div className="study-hub" />;
  const { workspace, notesUnlocked } = snapshot;
  // The space with the most due comes first, and the title decides between equals: 3, 0 and 5 due
  // stand as 5, 3, 0. Sorting changes an array in place, here the new one from `map`, so the list
  // from `studySpaces` keeps its order.
  const spaces = studySpaces(workspace)
    .map((space) => {
      // The two counts differ: with cards but an empty queue a tile says "All caught up", and
      // without any cards "No cards yet". Its button is disabled in both cases.
      const { total, queue } = buildReviewQueue(workspace, space, now, notesUnlocked);
      return { space, total, due: queue.length };
    })
    .sort((a, b) => b.due - a.due || a.space.title.localeCompare(b.space.title));
  // Starting from 0 gives a sum even without spaces, and 0 hides "Review all". Spaces with 5 and 3
  // due make 8 in the headline.
  const due = spaces.reduce((sum, one) => sum + one.due, 0);
  // "Review all" calls `onStart` with nothing, which means every space. Handed over directly as
  // the click handler, it would get the click event as the space to review.
  return (
    <div className="study-hub">
      <header className="study-hub-head">
        <div>
          <h1>Study</h1>
          <p>{summary(spaces.length, due)}</p>
        </div>
        {due > 0 && (
          <Button variant="primary" onClick={() => onStart()}>
            Review all
          </Button>
        )}
      </header>
      <div className="study-spaces">
        {spaces.map(({ space, ...counts }) => (
          <div key={space.pageId} className="study-space-tile">
            <button type="button" className="study-space-open" onClick={() => context.navigate(space.pageId)}>
              <PageIcon icon={space.icon || spaceKindOf(space.data.kind).icon} size={22} />
              <b dir="auto" data-empty-title="">
                {space.title}
              </b>
              <small>{countedCards(counts.total)}</small>
            </button>
            <Button
              variant="quiet"
              disabled={counts.due === 0}
              onClick={() => onStart({ page: space.pageId, block: space.blockId })}
            >
              {counts.due > 0
                ? `${counts.due} to review`
                : counts.total > 0
                  ? "All caught up"
                  : "No cards yet"}
              {counts.due > 0 && <ArrowRight size={16} className="points-along" aria-hidden="true" />}
            </Button>
          </div>
        ))}
        <button
          type="button"
          className="study-space-tile study-space-new"
          aria-expanded={isCreating}
          onClick={() => setCreating(true)}
        >
          <Plus size={16} aria-hidden="true" />
          New space
        </button>
      </div>
      {isCreating && <CreateSpaceForm context={context} onClose={() => setCreating(false)} />}
      {spaces.length > 0 && <HighlightsSection context={context} snapshot={snapshot} now={now} />}
      {spaces.length === 0 && !isCreating && <HowToCards />}
    </div>
  );
}
