/*
 * Shows the request a first build came from, together with its suggestions and a way to clear the
 * samples. It keeps no state: the record and hasSamples decide what is drawn, and each press goes
 * to a callback of the parent. The row of buttons is left out when there are neither suggestions
 * nor samples.
 */
import { X } from "lucide-react";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { FirstBuiltRecord } from "./firstBuiltRecord.ts";
import "./firstBuild.css";

interface FirstBuiltBannerProps {
  built: FirstBuiltRecord;
  /** Some of its sample rows are still there. */
  hasSamples: boolean;
  onClearSamples(): void;
  /**
   * Gets the suggestion word for word as its button shows it.
   */
  onAsk(suggestion: string): void;
  onClose(): void;
}

/** Stands over the page of a first build: what was asked for, and what can come next. */
export function FirstBuiltBanner({
  built,
  hasSamples,
  onClearSamples,
  onAsk,
  onClose,
}: FirstBuiltBannerProps) {
  // The text of a suggestion is also its React key, and keys must differ within a list.
  const { prompt, suggestions } = built;
  return (
    <aside className="first-built" aria-label="First build">
      <div className="first-built-words">
        <p>
          <span>Built from</span> <q dir="auto">{prompt}</q>
          {hasSamples && <span> The rows are samples to show how it works.</span>}
        </p>
        <IconButton icon={X} label="Close" onClick={onClose} />
      </div>
      {(hasSamples || suggestions.length > 0) && (
        <div className="first-built-ways">
          {suggestions.map((suggestion) => (
            <Button key={suggestion} dir="auto" onClick={() => onAsk(suggestion)}>
              {suggestion}
            </Button>
          ))}
          {hasSamples && (
            <Button variant="quiet" onClick={onClearSamples}>
              Clear samples
            </Button>
          )}
        </div>
      )}
    </aside>
  );
}
