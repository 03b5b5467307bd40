import { Button } from "../../ui/Button.tsx";

/** Why there is no answer, and where that is mended. */
export function WritingError({ error, onOpenAgent }: { error: string; onOpenAgent(): void }) {
  if (!error) return null;
  return (
    <div className="writing-error">
      <p role="alert">{error}</p>
      {/key|settings/i.test(error) && <Button onClick={onOpenAgent}>Open the agent</Button>}
    </div>
  );
}
