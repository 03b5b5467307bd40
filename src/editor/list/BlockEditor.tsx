import { type KeyboardEvent, memo, use, useLayoutEffect, useState, useSyncExternalStore } from "react";
import { createBlock } from "../../model/constructors.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block } from "../../model/records.ts";
import { BlockChangeContext, ButtonRunnerContext, useBlockPlace } from "../../store/workspaceContexts.ts";
import {
  BlockDragContext,
  type BlockEditorProps,
  type BlockShellProps,
  isTextBlock,
  NestedEditorContext,
} from "../contract.ts";
import { editorParts, type ListState } from "../contractLayers.ts";
import "../editorParts.ts";
import { BlockShell } from "../shell/BlockShell.tsx";
import { settleFocus } from "../text/caret.ts";
import { collectHeadings } from "./headings.ts";
import { hasSameFields, isSameList, useKept, useStablePageMeta } from "./keptValue.ts";
import { noIds, OpenList } from "./operations/openList.ts";
import { handlePageKeys } from "./pageKeys.ts";
import { ShellDivision, type ShellRun } from "./shellRuns.ts";
import { useBlockDrag } from "./useBlockDrag.ts";
import "./blockEditor.css";

/** What all shells of a list are given alike. */
type SharedProps = Pick<
  BlockShellProps,
  | "toc"
  | "pages"
  | "nesting"
  | "inColumn"
  | "sourcePageId"
  | "canCreatePage"
  | "canOpenPage"
  | "canMoveBlocks"
  | "fx"
>;

interface RunProps extends Pick<ListState, "slash" | "slashResults" | "gallery" | "menuFor" | "selectedIds"> {
  blocks: readonly Block[];
  /** How many numbered blocks stand right before the run. */
  numberedBefore: number;
  onlyBlock: boolean;
  draggingIds: readonly string[];
  dropHint: BlockShellProps["dropHint"];
  current: BlockShellProps["current"];
  shared: SharedProps;
}

const noResults: ListState["slashResults"] = [];

const showsHeadings = (block: Block) =>
  block.type === "toggle" ||
  block.type === "columns" ||
  block.type === "toc" ||
  (isNestingBlock(block) && !!block.children?.length);

/** Some neighbouring blocks, drawn again only when one of them, or something about them, changed. */
const ShellRunView = memo(function ShellRunView(props: RunProps) {
  const { blocks, slash, gallery, menuFor, dropHint, draggingIds, selectedIds, current, shared } = props;
  const { toc, ...rest } = shared;
  let number = props.numberedBefore;
  const shells = blocks.map((block) => {
    const { id } = block;
    number = block.type === "numbered" ? number + 1 : 0;
    const isAsked = slash?.blockId === id;
    const isOpen = isAsked || menuFor === id || gallery?.blockId === id;
    return (
      <BlockShell
        key={id}
        {...rest}
        block={block}
        number={number || undefined}
        onlyBlock={props.onlyBlock}
        isDragging={draggingIds.includes(id)}
        isSelected={selectedIds.includes(id)}
        dropHint={dropHint?.blockId === id ? dropHint : null}
        menuOpen={menuFor === id}
        slash={isAsked ? slash : null}
        slashResults={isAsked ? props.slashResults : noResults}
        gallery={gallery?.blockId === id ? gallery : null}
        current={isOpen ? current : null}
        toc={showsHeadings(block) ? toc : undefined}
      />
    );
  });
  // Off the screen a run of texts is skipped; other blocks may reach beyond their edges.
  const canSkip = blocks.length > 8 && blocks.every(isTextBlock);
  return (
    <div
      className={canSkip ? "block-run skipped-far-off" : "block-run"}
      style={canSkip ? { containIntrinsicBlockSize: `auto ${blocks.length * 32}px` } : undefined}
    >
      {shells}
    </div>
  );
});

/** How many numbered blocks in a row end a run, counted on from those before it. */
function numberedAtEnd(blocks: readonly Block[], before: number): number {
  const other = blocks.findLastIndex((block) => block.type !== "numbered");
  return other === -1 ? before + blocks.length : blocks.length - 1 - other;
}

function drawRuns(runs: readonly ShellRun[], props: BlockEditorProps, state: ListState, shared: SharedProps) {
  const { blocks } = props;
  let numbered = 0;
  return ({ draggingIds, dropHint }: Pick<RunProps, "draggingIds" | "dropHint">) =>
    runs.map((run) => {
      const numberedBefore = numbered;
      numbered = numberedAtEnd(run.blocks, numbered);
      const holds = (id: string | undefined | null) => !!id && run.blocks.some((block) => block.id === id);
      const someOf = (ids: readonly string[]) => (ids.length > 0 && ids.some(holds) ? ids : noIds);
      const isAsked = holds(state.slash?.blockId);
      const hasMenu = holds(state.menuFor);
      const hasGallery = holds(state.gallery?.blockId);
      return (
        <ShellRunView
          key={run.key}
          blocks={run.blocks}
          numberedBefore={numberedBefore}
          onlyBlock={blocks.length === 1}
          slash={isAsked ? state.slash : null}
          slashResults={isAsked ? state.slashResults : noResults}
          gallery={hasGallery ? state.gallery : null}
          menuFor={hasMenu ? state.menuFor : null}
          current={isAsked || hasMenu || hasGallery ? blocks : null}
          dropHint={holds(dropHint?.blockId) ? dropHint : null}
          draggingIds={someOf(draggingIds)}
          selectedIds={someOf(state.selectedIds)}
          shared={shared}
        />
      );
    });
}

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
  const pages = useStablePageMeta(given.pages);
  const props = { ...given, pages };
  const { drag, ownsDrag } = useBlockDrag(nesting);
  const runButton = use(ButtonRunnerContext);
  const changeAnywhere = use(BlockChangeContext);
  const place = useBlockPlace();
  const around = { props, drag, ownsDrag, runButton, changeAnywhere, place };
  const [list] = useState(() => new OpenList(around));
  const state = useSyncExternalStore(list.subscribe, list.current);
  const headings = useKept<Block[]>(given.tocSource ?? collectHeadings(blocks), isSameList);
  const [division] = useState(() => new ShellDivision());
  const runs = division.runsOf(blocks);

  useLayoutEffect(() => list.open(), [list]);
  useLayoutEffect(() => {
    list.drawn(around);
    // The outermost list is drawn last: by now every surface shows its text. A menu that opens may draw
    // it again before a change arrives, though.
    if (!nesting && list.isDrawn()) settleFocus();
  });

  const shared = useKept<SharedProps>(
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
  const continueWriting = () => {
    const last = list.blocks.at(-1);
    if (!last) return;
    if (isTextBlock(last) && last.content === "") {
      list.edit({ blocks: list.blocks, focus: { id: last.id, at: "end" } });
    } else list.fx.addAfter(last.id);
  };
  // Below a picture or a line the focus stands here: what is typed begins a new text.
  const writeBelow = (event: KeyboardEvent) => {
    const hasMod = event.ctrlKey || event.metaKey || event.altKey;
    if (event.key.length !== 1 || event.key === " " || hasMod) return;
    event.preventDefault();
    const fresh = createBlock("paragraph", event.key);
    list.edit({ blocks: [...list.blocks, fresh], focus: { id: fresh.id, at: "end" } });
    list.fx.handleSlashInput(fresh.id, event.key);
  };

  return (
    <BlockDragContext value={drag}>
      <NestedEditorContext value={BlockEditor}>
        <div
          ref={list.attach}
          className={nesting ? `block-editor in-${nesting}` : "block-editor"}
          tabIndex={-1}
          data-drag-root={ownsDrag ? "" : undefined}
          onKeyDown={nesting ? undefined : (event) => handlePageKeys(list, event)}
        >
          {drawRuns(runs, props, state, shared)(drag)}
          {editorParts.layers.map((Layer) => (
            <Layer
              key={Layer.displayName ?? Layer.name}
              list={list}
              state={state}
              blocks={blocks}
              drag={drag}
            />
          ))}
          <button
            type="button"
            className="end-cap"
            tabIndex={nesting ? -1 : undefined}
            onClick={continueWriting}
            onKeyDown={writeBelow}
          >
            Click to continue writing…
          </button>
        </div>
      </NestedEditorContext>
    </BlockDragContext>
  );
}
