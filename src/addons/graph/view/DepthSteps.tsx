import { Minus, Plus } from "lucide-react";
import { IconButton } from "../../../ui/IconButton.tsx";

interface DepthStepsProps {
  depth: number;
  greatest: number;
  /** What is counted. */
  tip: string;
  text: string;
  onDepth(depth: number): void;
}

/** Chooses how far from one page a graph reaches. */
export function DepthSteps({ depth, greatest, tip, text, onDepth }: DepthStepsProps) {
  return (
    <fieldset className="graph-steps" data-tip={tip} aria-label={tip}>
      <IconButton icon={Minus} label="Fewer steps" disabled={depth <= 1} onClick={() => onDepth(depth - 1)} />
      <output>{text}</output>
      <IconButton
        icon={Plus}
        label="More steps"
        disabled={depth >= greatest}
        onClick={() => onDepth(depth + 1)}
      />
    </fieldset>
  );
}
