import { Button } from "../../../ui/Button.tsx";

/** Leads from a recall to the break that it stands before. */
export function SkipButton({ onSkip }: { onSkip(): void }) {
  return (
    <Button variant="quiet" onClick={onSkip}>
      Skip{" "}
      <kbd className="study-key" translate="no">
        Esc
      </kbd>
    </Button>
  );
}
