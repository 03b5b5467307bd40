import { useState } from "react";
import type { Block } from "../../model/records.ts";
import { noFolds, readFolds, withFolds } from "./readersFolds.ts";

interface ReadBlocks {
  blocks: Block[];
  onChange(blocks: Block[]): void;
  /** The key of the editor: a new one forgets what it was refused. */
  key: number;
}

/**
 * The blocks of a page for its editor. Whatever reaches those of a locked page by another way than its own
 * keys ends here; only what the reader unfolds shows, on this screen alone.
 */
export function useReadersFolds(
  stored: Block[],
  isLocked: boolean,
  onChange: (blocks: Block[]) => void,
): ReadBlocks {
  const [folds, setFolds] = useState(noFolds);
  const [refusals, setRefusals] = useState(0);
  return {
    blocks: isLocked ? withFolds(stored, folds) : stored,
    onChange: (next) => {
      if (!isLocked) return onChange(next);
      const unfolded = readFolds(stored, next);
      if (unfolded) setFolds(unfolded);
      else setRefusals((count) => count + 1);
    },
    key: refusals,
  };
}
