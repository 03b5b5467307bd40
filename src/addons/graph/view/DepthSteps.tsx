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
  /** At its end a button keeps the focus, and with it the keys of the graph. */
  const stepTo = (next: number) => {
    const isThere = next >= 1 && next <= greatest;
    return { "aria-disabled": !isThere, onClick: () => isThere && onDepth(next) };
  };
  return (
    <fieldset className="graph-steps" data-tip={tip} aria-label={tip}>
      <IconButton icon={Minus} label="Fewer steps" {...stepTo(depth - 1)} />
      <output>{text}</output>
      <IconButton icon={Plus} label="More steps" {...stepTo(depth + 1)} />
    </fieldset>
  );
}
