import { Button } from "../../ui/Button.tsx";

/** Stands where a part of the screen failed; the rest goes on, and edits are saved all the same. */
export function CrashedPart({ onRetry }: { onRetry(): void }) {
  return (
    <div role="alert" className="crashed-part">
      <p>This part could not be shown.</p>
      <Button onClick={onRetry}>Try again</Button>
    </div>
  );
}
