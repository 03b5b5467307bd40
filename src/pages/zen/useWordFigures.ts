import { useEffect, useState } from "react";
import { useSettledWorkspace } from "../../store/workspace/useSettledWorkspace.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { type WordFigures, WrittenWords } from "./writtenWords.ts";
import { zenDocumentRoot } from "./zenDocument.ts";

const shownRowId = () => zenDocumentRoot()?.closest<HTMLElement>("[data-live-row]")?.dataset.liveRow;

/** The row shown in place of the page, if there is one. Whatever opens or closes it moves the focus. */
function useShownRow(): string | undefined {
  const [rowId, setRowId] = useState(shownRowId);
  useEffect(() => {
    const look = () => setRowId(shownRowId());
    document.addEventListener("focusin", look);
    return () => document.removeEventListener("focusin", look);
  }, []);
  return rowId;
}

/** The words of the page or row, counted when the writing pauses. */
export function useWordFigures(pageId: string): WordFigures {
  const { pages } = useSettledWorkspace();
  const rowId = useShownRow();
  const store = useOpenStore();
  // What was written right before counts as old.
  const [counter] = useState(() => new WrittenWords(store.workspace?.pages ?? pages, { pageId, rowId }));
  const [figures, setFigures] = useState<WordFigures>(() => counter.count(pages, { pageId, rowId }));
  useEffect(() => {
    const next = counter.count(pages, { pageId, rowId });
    setFigures((known) => (known.words === next.words && known.added === next.added ? known : next));
  }, [counter, pages, pageId, rowId]);
  return figures;
}
