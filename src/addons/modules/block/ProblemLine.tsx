/*
 * Turns the problem that leaves a tile empty into one line of text and, where a handler is given,
 * a button. The button calls the same handler whatever the problem is; only its words differ.
 */
import type { ModuleProblem } from "../../../database/engine/modules/moduleResult.ts";
import { missingRoleWords, moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { Button } from "../../../ui/Button.tsx";

interface ProblemLineProps {
  problem: ModuleProblem;
  /** Missing where nothing can be changed. */
  onMend: (() => void) | undefined;
}

function textsOf(problem: ModuleProblem): { text: string; way: string } {
  // Any kind without a case of its own falls to the default, so a new kind of problem would
  // compile and read as a missing source until it gets its own texts here.
  switch (problem.kind) {
    case "needs-record":
      return { text: strings.needsRecord, way: strings.changeSource };
    case "missing-role":
      return { text: strings.missingRole(missingRoleWords[problem.role]), way: strings.reconnect };
    case "missing-target":
      return { text: strings.setTarget, way: "Settings…" };
    default:
      return { text: strings.sourceMissing, way: strings.reconnect };
  }
}

/** Says why a tile has nothing to show, and leads to where that can be mended. */
export function ProblemLine({ problem, onMend }: ProblemLineProps) {
  const { text, way } = textsOf(problem);
  return (
    <div className="tile-problem">
      <span>{text}</span>
      {onMend && <Button onClick={onMend}>{way}</Button>}
    </div>
  );
}
