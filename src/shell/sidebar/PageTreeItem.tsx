/*
 * Draws the rows of the page tree by recursion: SubPages draws a list of siblings, and each
 * PageTreeItem draws its row and, while expanded, a SubPages one level deeper. The items are
 * fragments, so the rows end up as siblings in the document, and depth shows only in --level and
 * aria-level. Selection, expansion and drop marks live in the shared TreeState, to which each row
 * subscribes by itself; the open menu and renaming are local state. Changes to pages go out
 * through TreeActions.
 */
import { ChevronRight, Ellipsis } from "lucide-react";
import {
  type KeyboardEvent,
  type MouseEvent,
  memo,
  useDeferredValue,
  useId,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import type { PageMap } from "../../model/pageMap.ts";
import { childPages } from "../../model/pageTree.ts";
import type { Page } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { PageName } from "./PageName.tsx";
import type { TreeRow } from "./treeDrops.ts";
import { treeRowDrag } from "./treeRowDrag.ts";
import type { TreeState } from "./treeState.ts";

const RenameField = lazyPart(() => import("./RenameField.tsx").then((file) => file.RenameField));
const TreePageMenu = lazyPart(() => import("./TreePageMenu.tsx").then((file) => file.TreePageMenu));

/** What can be done with a page of the tree; the functions stay the same while the tree is shown. */
export interface TreeActions {
  onSelect(pageId: string): void;
  onOpenPageIn(pageId: string, place: "tab" | "window"): void;
  onRenamePage(pageId: string, title: string): void;
  onDuplicatePage(pageId: string): void;
  onSaveAsTemplate(pageId: string): void;
  onMoveTo(pageId: string): void;
  onDeletePage(pageId: string): void;
  /** Before a sibling, or behind all of them with an empty id; without one simply into the parent. */
  onMovePage(pageId: string, parentId: string | null, beforeId?: string): void;
  onMoveBlockToPage(blockId: string, fromPageId: string, toPageId: string): void;
}

interface PageTreeItemProps {
  page: Page;
  pages: PageMap;
  depth: number;
  /** The top-level page above: two people can make a ring of parents, which ends there. */
  topId: string;
  /**
   * Taken from the full list of siblings, so it is right even while the next row is not drawn yet;
   * undefined for the last one.
   */
  nextSiblingId: string | undefined;
  tree: TreeState;
  actions: TreeActions;
  canOpenWindow: boolean;
  readOnly: boolean;
}

/** One page of the tree, with its sub-pages while they are shown. */
export const PageTreeItem = memo(function PageTreeItem({
  page,
  pages,
  depth,
  topId,
  nextSiblingId,
  tree,
  actions,
  canOpenWindow,
  readOnly,
}: PageTreeItemProps) {
  // An item is drawn again only when it changes: compiled it would be half as long again, and no faster.
  "use no memo";
  const { id } = page;
  const titleId = useId();
  // The snapshots ask about this page alone, so the tree's changes redraw a row only when its own
  // answer differs from before.
  const isSelected = useSyncExternalStore(tree.subscribe, () => tree.isSelected(id));
  const isAboveSelected = useSyncExternalStore(tree.subscribe, () => tree.isAboveSelected(id));
  const isExpanded = useSyncExternalStore(tree.subscribe, () => tree.isExpanded(id));
  // React compares snapshots by identity: dropOn has to hand back the same value while the drop is
  // unchanged, or the row would be drawn without end.
  const drop = useSyncExternalStore(tree.subscribe, () => tree.dropOn(id));
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [isRenaming, setRenaming] = useState(false);
  const row = useRef<HTMLDivElement>(null);
  const menuButton = useRef<HTMLButtonElement>(null);

  // A page that goes away with the focus on it leaves it to the tree.
  useLayoutEffect(() => {
    const element = row.current;
    const pageTree = element?.closest('[role="tree"]') ?? null;
    // Layout cleanup runs while the row is still in the document, so the focus can still be found
    // in it; a passive effect would come too late. The microtask waits until React has removed the
    // row.
    return () => {
      if (element?.contains(document.activeElement)) queueMicrotask(() => returnFocus(pageTree));
    };
  }, []);

  // If A and B are each other's parent and A is at the top, B lists A as a child; leaving out
  // topId here ends the recursion at B.
  const children = (childPages(pages).get(id) ?? []).filter((child) => child.id !== topId);
  const hasChildren = children.length > 0;
  const areChildrenShown = isExpanded && hasChildren;
  const firstShownChildId = areChildrenShown ? children[0]?.id : undefined;
  const treeRow: TreeRow = { page, depth, firstShownChildId, nextSiblingId };

  const open = (event: MouseEvent | KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return actions.onOpenPageIn(id, "tab");
    actions.onSelect(id);
    if (hasChildren) tree.setExpanded(id, !isExpanded);
  };

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // Keys pressed on a button inside the row bubble up too; without this, Enter on the toggle
    // would also open the page.
    if (event.target !== event.currentTarget) return;
    const isMirrored = getComputedStyle(event.currentTarget).direction === "rtl";
    const [inward, outward] = isMirrored ? ["ArrowLeft", "ArrowRight"] : ["ArrowRight", "ArrowLeft"];
    // The rows share one parent element, so another page's row is found from there. A top-level
    // page has no parentId; the search then asks for an empty id, finds no row, and the focus
    // stays.
    const rowOf = (pageId: string | null | undefined) =>
      event.currentTarget.parentElement?.querySelector<HTMLElement>(
        `[data-page-id="${CSS.escape(pageId ?? "")}"]`,
      );
    // Tested before isPlainKey, so that Enter with Ctrl or Meta reaches open, which looks at those
    // keys itself.
    if (event.key === "Enter" || event.key === " ") {
      // With Shift or Alt it is a shortcut, such as that of Zen.
      if (event.shiftKey || event.altKey) return;
      open(event);
    } else if (!isPlainKey(event)) return;
    else if (event.key === "F2" && !readOnly) setRenaming(true);
    else if (event.key === inward && areChildrenShown) rowOf(firstShownChildId)?.focus();
    else if (event.key === inward && hasChildren) tree.setExpanded(id, true);
    else if (event.key === outward && areChildrenShown) tree.setExpanded(id, false);
    else if (event.key === outward) rowOf(page.parentId)?.focus();
    else return;
    // Only handled keys come this far; Space and the arrows would otherwise scroll the list. Other
    // keys return above and keep their default, and ArrowUp, ArrowDown, Home and End are left to
    // the handler on the tree.
    event.preventDefault();
  };

  // A drop after an expanded row falls between it and its first child, so the mark is indented
  // like a child: at depth 1, --drop-level is 2.
  const dropDepth = drop?.position === "after" && areChildrenShown ? depth + 1 : depth;
  return (
    <>
      <div
        ref={row}
        role="treeitem"
        aria-labelledby={titleId}
        aria-level={depth + 1}
        aria-selected={isSelected}
        data-hides-selected={(isAboveSelected && !areChildrenShown) || undefined}
        aria-expanded={hasChildren ? isExpanded : undefined}
        tabIndex={-1}
        className="page-tree-item"
        data-page-id={id}
        data-drop={drop ? `${drop.position} ${drop.kind}` : undefined}
        style={{ "--level": depth, "--drop-level": dropDepth } as React.CSSProperties}
        draggable={!isRenaming && !readOnly}
        onClick={isRenaming ? undefined : open}
        onKeyDown={onKeyDown}
        onMouseDown={(event) => {
          // The middle button would begin to scroll.
          if (event.button === 1) event.preventDefault();
        }}
        onAuxClick={(event) => {
          if (event.button === 1 && !isRenaming) actions.onOpenPageIn(id, "tab");
        }}
        onContextMenu={(event) => {
          // While the title is edited, the browser's own menu stays available for the text field.
          if (isRenaming) return;
          event.preventDefault();
          setMenuOpen(true);
        }}
        {...treeRowDrag(treeRow, pages, tree, actions)}
      >
        <button
          type="button"
          tabIndex={-1}
          aria-label={isExpanded ? "Hide subpages" : "Show subpages"}
          className="tree-toggle"
          data-open={isExpanded || undefined}
          disabled={!hasChildren}
          onClick={(event) => {
            // Otherwise the click would go on to the row and select the page as well.
            event.stopPropagation();
            tree.setExpanded(id, !isExpanded);
          }}
        >
          <ChevronRight size={14} className="points-along" />
        </button>
        <PageIcon icon={page.icon} />
        {isRenaming ? (
          <RenameField
            title={page.title || "Untitled"}
            onRename={(title) => actions.onRenamePage(id, title)}
            onEnd={() => {
              setRenaming(false);
              row.current?.focus();
            }}
          />
        ) : (
          <PageName id={titleId} title={page.title} className="tree-title" />
        )}
        <IconButton
          ref={menuButton}
          icon={Ellipsis}
          label="Page actions"
          tabIndex={-1}
          className="tree-actions"
          aria-haspopup="menu"
          aria-expanded={isMenuOpen}
          onClick={(event) => {
            event.stopPropagation();
            setMenuOpen(!isMenuOpen);
          }}
        />
      </div>
      {isMenuOpen && (
        <TreePageMenu
          pageId={id}
          anchorRef={menuButton}
          actions={actions}
          canOpenWindow={canOpenWindow}
          readOnly={readOnly}
          onRename={() => setRenaming(true)}
          onClose={() => setMenuOpen(false)}
        />
      )}
      {areChildrenShown && (
        <SubPages
          subPages={children}
          pages={pages}
          depth={depth + 1}
          topId={topId}
          tree={tree}
          actions={actions}
          canOpenWindow={canOpenWindow}
          readOnly={readOnly}
        />
      )}
    </>
  );
});

const firstRows = 100;

/** The first rows come at once. Thousands take their time, in which people go on with these. */
export function SubPages({
  subPages,
  atLeast = 0,
  topId,
  ...shared
}: {
  subPages: readonly Page[];
  atLeast?: number;
  /** Left out at the top level. */
  topId?: string;
} & Omit<PageTreeItemProps, "page" | "nextSiblingId" | "topId">) {
  // The first draw gets false; React then draws again with true in the background, and typing or
  // clicks can interrupt that.
  const areAllShown = useDeferredValue(true, false);
  // The open page must be among the first rows so that the list can scroll to it: for index 249
  // PageTree passes atLeast 250, and 250 rows come at once instead of 100.
  const shown = areAllShown ? subPages : subPages.slice(0, Math.max(firstRows, atLeast));
  // Without a topId these are top-level pages, and each starts its branch with its own id as the
  // place where a ring ends.
  return shown.map((page, index) => (
    <PageTreeItem
      key={page.id}
      {...shared}
      page={page}
      topId={topId ?? page.id}
      nextSiblingId={subPages[index + 1]?.id}
    />
  ));
}
