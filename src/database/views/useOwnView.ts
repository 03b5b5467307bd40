import {
  type FocusEvent,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from "react";
import { changeInView, selectView, showLayout, shownView } from "../../model/blocks/savedViews.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { DatabaseBlock, ViewLayout } from "../../model/records.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { isTextField, overPage } from "../table/tableCells.ts";
import type { DatabaseBlockViewProps } from "./databaseView.ts";

type Edit = (latest: DatabaseBlock) => DatabaseBlock;

/** What somebody does here: they write in a field or a menu, or have the keyboard elsewhere since they wrote. */
type Work = "writing" | "between" | null;

const isWrittenIn = (element: Element | null): boolean =>
  isTextField(element) && !element.matches("[data-navigates]");

/** What must stay while somebody works. A sort and filters may change as long as they don't write. */
function isSameFor(work: Work, a: ViewLayout, b: ViewLayout): boolean {
  const place = ({ id, view, groupColumnId, hiddenColumnIds }: ViewLayout) =>
    JSON.stringify([id, view, groupColumnId, hiddenColumnIds]);
  return work === "between" ? place(a) === place(b) : deepEqual(a, b);
}

/**
 * The database in the view that this person sees. That is the one that everybody is shown, but for two: who may only
 * read looks at another with `read`, and who is writing stays in theirs, whatever others choose or change meanwhile,
 * until they turn to something else. Their edits reach the view that they see.
 */
export function useOwnView(
  section: RefObject<HTMLElement | null>,
  stored: DatabaseBlock,
  onUpdate: DatabaseBlockViewProps["onUpdate"],
) {
  const store = use(WorkspaceStoreContext);
  const [readViewId, read] = useState<string | null>(null);
  const [work, setWork] = useState<Work>(null);
  const offered = useMemo(() => (readViewId ? selectView(stored, readViewId) : stored), [stored, readViewId]);
  const [seen, setSeen] = useState(() => shownView(offered));
  const isKept = work !== null && !isSameFor(work, shownView(offered), seen);
  if (!isKept && !deepEqual(shownView(offered), seen)) setSeen(shownView(offered));
  const block = useMemo(() => (isKept ? showLayout(stored, seen) : offered), [isKept, stored, seen, offered]);

  /** What somebody chooses themselves they see at once. */
  const follow =
    (edit: Edit): Edit =>
    (latest) => {
      const next = edit(latest);
      const view = shownView(next);
      if (next === latest || deepEqual(view, shownView(latest))) return next;
      setSeen(view);
      if (view.id !== readViewId) read(null);
      return next;
    };
  const update = (edit: Edit) =>
    onUpdate((latest) =>
      isKept || readViewId ? changeInView(latest, shownView(block), follow(edit)) : follow(edit)(latest),
    );

  /** The database as it was a moment ago: by the time that a change is told, the new one may be drawn. */
  const before = useRef(stored);
  useEffect(() => {
    const timer = setTimeout(() => {
      before.current = stored;
    });
    return () => clearTimeout(timer);
  }, [stored]);
  /** Undo changes views, too, and passes no `update` here. */
  const [ownChanges, countOwnChange] = useReducer((count: number) => count + 1, 0);
  const isWorking = work !== null;
  useEffect(() => (isWorking ? store?.followOwnChanges(countOwnChange) : undefined), [store, isWorking]);
  const followOwnChange = useEffectEvent(() => {
    if (!deepEqual(shownView(stored), shownView(before.current))) setSeen(shownView(offered));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is called after each change
  useLayoutEffect(() => followOwnChange(), [ownChanges]);

  useEffect(() => {
    if (!isWorking) return;
    // What is left for the next field, or for a menu that opens, has no focus for a moment.
    const look = () =>
      setTimeout(() => {
        const { activeElement } = document;
        const isOver = activeElement?.closest(overPage);
        if (isOver || section.current?.contains(activeElement)) {
          setWork(isOver || isWrittenIn(activeElement) ? "writing" : "between");
        } else setWork(null);
      });
    const events = ["focusin", "focusout", "pointerdown"];
    for (const event of events) document.addEventListener(event, look);
    return () => {
      for (const event of events) document.removeEventListener(event, look);
    };
  }, [section, isWorking]);

  return {
    block,
    update,
    /** Shows another view to this person alone. */
    read,
    onFocus({ target }: FocusEvent) {
      const isInMenu = !section.current?.contains(target);
      if ((isInMenu || isWrittenIn(target)) && !target.closest(".page-locked")) setWork("writing");
    },
  };
}
