import type { FocusEvent, KeyboardEvent } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { SubPages, type TreeActions } from "./PageTreeItem.tsx";
import type { TreeState } from "./treeState.ts";
import "./pageTree.css";

export interface PageTreeProps {
  roots: readonly Page[];
  pages: PageMap;
  tree: TreeState;
  actions: TreeActions;
  canOpenWindow: boolean;
  readOnly: boolean;
}

const rowsOf = (tree: HTMLElement) => [...tree.querySelectorAll<HTMLElement>('[role="treeitem"]')];

/** The row that the Tab key leads to: the page on screen, else the first. */
function focusRow(event: FocusEvent<HTMLElement>): void {
  const tree = event.currentTarget;
  if (event.target === tree) {
    const rows = rowsOf(tree);
    (rows.find((row) => row.ariaSelected === "true") ?? rows[0])?.focus();
  }
  // While a row has the focus, Shift and Tab must lead out of the tree and not back to it.
  tree.tabIndex = -1;
}

function moveBetweenRows(event: KeyboardEvent<HTMLElement>): void {
  if (!isPlainKey(event)) return;
  const rows = rowsOf(event.currentTarget);
  const current = rows.indexOf(event.target as HTMLElement);
  if (current === -1) return;
  const target = {
    ArrowDown: rows[current + 1],
    ArrowUp: rows[current - 1],
    Home: rows[0],
    End: rows.at(-1),
  }[event.key];
  if (!target) return;
  event.preventDefault();
  target.focus();
}

/** The pages of a workspace, nested. */
export function PageTree({ roots, ...shared }: PageTreeProps) {
  const { tree } = shared;
  // The list scrolls to the open page as soon as it is drawn.
  const openRow = roots.findIndex(({ id }) => tree.isSelected(id) || tree.isAboveSelected(id));
  return (
    <div
      role="tree"
      aria-label="Pages"
      tabIndex={0}
      className="page-tree"
      onFocus={focusRow}
      onBlur={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget)) event.currentTarget.tabIndex = 0;
      }}
      onKeyDown={moveBetweenRows}
    >
      <SubPages subPages={roots} depth={0} atLeast={openRow + 1} {...shared} />
    </div>
  );
}
