/*
 * Puts the outcome of `checkFormula` into words: a hint about the keys for an empty formula, the
 * message for an invalid one, and otherwise the preview with its type.
 */
import type { FormulaStatus } from "../../../formula/editing/checkFormula.ts";
import { isByFinger } from "../../../ui/isByFinger.ts";

/** What the formula gives for the chosen row, or what is wrong with it. */
export function FormulaStatusText({ status }: { status: FormulaStatus }) {
  if (status.state === "empty") {
    // A device used by finger gets no hint, as it seldom has a Ctrl key.
    return isByFinger() ? null : <span className="formula-hint">Ctrl+Enter to save</span>;
  }
  if (status.state === "invalid") {
    return (
      <span className="formula-fault" role="status">
        {status.message}
      </span>
    );
  }
  // An empty preview is left out, so that no empty code box stands before the type.
  return (
    <span className="formula-result" role="status">
      <span>Valid</span>
      {status.preview && <code dir="auto">{status.preview}</code>}
      <span className="formula-hint">{`Type: ${status.type}`}</span>
    </span>
  );
}
