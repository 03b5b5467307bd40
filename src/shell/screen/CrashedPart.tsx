import { Button } from "../../ui/Button.tsx";

/** Stands where a part of the screen failed; the rest goes on, and edits are saved all the same. */
export function CrashedPart({ name, onRetry }: { name: string; onRetry(): void }) {
  return (
    <div role="alert" className="crashed-part" data-part={name}>
      <p>This part could not be shown.</p>
      <Button onClick={onRetry}>Try again</Button>
    </div>
  );
}
