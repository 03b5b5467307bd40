/*
 * Closes a review with a title, a line on what was done and a button that calls `onDone`.
 * `textsOf` picks both texts from the finished review.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import type { Review } from "./reviewSteps.ts";

interface ReviewEndProps {
  review: Review;
  recall: boolean;
  onDone(): void;
}

/**
 * The order of the checks counts: a recall has its own words whatever was graded, and a single
 * item with a spot makes the review a walk, even without a grade.
 */
function textsOf({ items, grades, startedAt }: Review, recall: boolean, now: number): [string, string] {
  if (recall) return ["Well recalled", "Now rest your eyes. Your break has started."];
  if (items.some(({ spot }) => spot !== undefined))
    return ["Walk done", "Every spot visited. Walk it again in your head on the way home."];
  if (grades === 0) return ["Nothing to review", "You're all caught up."];
  // Never less than a minute: 20 seconds would round to 0, while 150 seconds are 2.5 and give 3.
  const minutes = Math.max(1, Math.round((now - startedAt) / 60_000));
  const reviews = grades === 1 ? "1 review" : `${grades} reviews`;
  return ["Session done", `${reviews} · ${minutes} min. See you tomorrow.`];
}

/** What stands in the place of the last card. */
export function ReviewEnd({ review, recall, onDone }: ReviewEndProps) {
  // Read once, so that later renders do not lengthen the session.
  const [now] = useState(Date.now);
  const [title, line] = textsOf(review, recall, now);
  return (
    <div className="study-end">
      <Check size={28} aria-hidden="true" />
      <h1>{title}</h1>
      <p>{line}</p>
      <Button variant="primary" autoFocus onClick={onDone}>
        {recall ? "Start break" : "Back"}
      </Button>
    </div>
  );
}
