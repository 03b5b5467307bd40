/*
 * Draws a list of blocks and ties it to an `OpenList`, which keeps the state and the operations of
 * that list outside React. Each drawing gathers props, drag, store and place in `around` and hands
 * them to the `OpenList` in a layout effect; its state comes back through `useSyncExternalStore`.
 * What goes down to the blocks is kept identical as long as its content is the same, so that a
 * keystroke does not redraw them all. Page keys and the settling of the focus belong to the
 * outermost list alone.
 */
import { use, useLayoutEffect, useState, useSyncExternalStore } from "react";
import { isSameList } from "../../model/merge/mergeLists.ts";
import { areSamePages } from "../../model/pageMap.ts";
import type { Block } from "../../model/records.ts";
import type { BlockEditorProps } from "../../seams/blockProps.ts";
import { useBlockPlace, useDatabaseEditing } from "../../seams/workspaceContexts.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { hasSameFields, useKept } from "../../ui/useKept.ts";
import { DragExtension } from "../move/drag/DragExtension.tsx";
import { SelectionExtension } from "../move/selection/SelectionExtension.tsx";
import { NestedEditorContext, PageBlocksContext } from "../shell/shellProps.ts";
import { menuEntries } from "../slash/menuEntries.ts";
import { settleFocus } from "../text/focusBlock.ts";
import { SelectionToolbarExtension } from "../text/toolbar/SelectionToolbarExtension.tsx";
import { PopoverExtension } from "../toolbars/PopoverExtension.tsx";
import { ToolsBarExtension } from "../toolbars/ToolsBarExtension.tsx";
import { EndCap } from "./EndCap.tsx";
import { collectHeadings } from "./headings.ts";
import { OpenList } from "./operations/openList.ts";
import { handlePageKeys } from "./pageKeys.ts";
import { type SharedShellProps, ShellRuns } from "./ShellRuns.tsx";
import { BlockDragContext, useBlockDrag } from "./useBlockDrag.ts";
import "./blockEditor.css";

/** What lies over every list, in the order in which it is drawn. */
const extensions = [
  DragExtension,
  SelectionExtension,
  SelectionToolbarExtension,
  ToolsBarExtension,
  PopoverExtension,
];

/** The editor of one list of blocks: a page, a column, or what is nested in a block. */
export function BlockEditor(given: BlockEditorProps) {
  const {
    blocks,
    nesting,
    inColumn = false,
    sourcePageId,
    onCreatePage,
    onOpenPage,
    onMoveBlockToPage,
  } = given;
  const pages = useKept(given.pages, areSamePages);
  const props = { ...given, pages };
  const { drag, ownsDrag } = useBlockDrag(nesting);
  const store = use(WorkspaceStoreContext);
  const place = useBlockPlace();
  const databases = useDatabaseEditing();
  const around = { props, drag, ownsDrag, store, place, databases };
  // One `OpenList` lives as long as the mounted editor. Only the first `around` is used here;
  // later ones reach it through `list.drawn`.
  const [list] = useState(() => new OpenList(around));
  // Both functions are passed without their object, so they must not depend on `this`. `current`
  // has to return the same object until something changes, or React would draw without end.
  const state = useSyncExternalStore(list.subscribe, list.current);
  const aroundPage = use(PageBlocksContext);
  // The outer arrow is only the initialiser; the inner one is the value. It reads the blocks when
  // it is called, so the context value stays the same and an edit redraws none of its readers.
  const [ownBlocks] = useState(() => () => list.blocks);
  const headings = useKept<Block[]>(given.tocSource ?? collectHeadings(blocks), isSameList);

  // Declared before the effect below, so on mounting the list is opened before it hears of its
  // first drawing. What `open` returns is handed to React as the cleanup.
  useLayoutEffect(() => list.open(), [list]);
  // Without dependencies on purpose: it runs after every drawing, so that operations work with the
  // props now on the screen.
  useLayoutEffect(() => {
    list.drawn(around);
    // The outermost list is drawn last: by now every surface shows its text. A menu that opens may draw
    // it again before a change arrives, though.
    if (!nesting && list.isDrawn()) settleFocus();
  });

  // `ShellRunView` is memoised and compares this object by identity: a new one would redraw every
  // run. The callbacks therefore go in only as yes or no, since a parent may pass new functions
  // each time.
  const shared = useKept<SharedShellProps>(
    {
      toc: headings,
      pages,
      nesting,
      inColumn,
      sourcePageId,
      canCreatePage: onCreatePage !== undefined,
      canOpenPage: onOpenPage !== undefined,
      canMoveBlocks: onMoveBlockToPage !== undefined,
      fx: list.fx,
    },
    hasSameFields,
  );

  // Blocks that hold lists get this component through the context, as importing it from there
  // would make a circle. Nested lists pass on the getter they were given, so at any depth it reads
  // the blocks of the outermost list.
  return (
    <BlockDragContext value={drag}>
      <NestedEditorContext value={BlockEditor}>
        <PageBlocksContext value={nesting ? aroundPage : ownBlocks}>
          <div
            ref={list.attach}
            className={nesting ? `block-editor in-${nesting}` : "block-editor"}
            tabIndex={-1}
            data-drag-root={ownsDrag ? "" : undefined}
            // Whoever begins to write may ask for a block before there was an idle moment.
            onFocus={nesting ? undefined : () => void menuEntries.fetch().catch(() => {})}
            onKeyDown={nesting ? undefined : (event) => handlePageKeys(list, event)}
          >
            <ShellRuns blocks={blocks} state={state} drag={drag} shared={shared} />
            {extensions.map((Extension) => (
              <Extension key={Extension.name} list={list} state={state} blocks={blocks} drag={drag} />
            ))}
            <EndCap list={list} isNested={nesting !== undefined} />
          </div>
        </PageBlocksContext>
      </NestedEditorContext>
    </BlockDragContext>
  );
}
