import type { PagePreview } from "../tools/preview/pagePreview.ts";

/** A change that waits for "Apply". */
export interface ChangeProposal {
  /** The name of the tool. */
  tool: string;
  title: string;
  /** English lines: they name what people wrote, and models read them, too. */
  summary: string[];
  /** Absent for an undo. */
  changes?: PagePreview[];
}
