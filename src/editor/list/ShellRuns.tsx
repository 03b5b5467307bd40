import { memo, useState } from "react";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block } from "../../model/records.ts";
import type { BlockDrag, ListState } from "../blockList.ts";
import { BlockShell } from "../shell/BlockShell.tsx";
import type { BlockShellProps } from "../shell/shellProps.ts";
import { noIds, noResults } from "./operations/openList.ts";
import { ShellDivision } from "./shellRuns.ts";

/** What all shells of a list are given alike. */
export type SharedShellProps = Pick<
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
  shared: SharedShellProps;
}

const showsHeadings = (block: Block) =>
  block.type === "toggle" ||
  block.type === "columns" ||
  block.type === "toc" ||
  (isNestingBlock(block) && !!block.children?.length);

/** Off the screen a run of such blocks is skipped; others may reach beyond their edges. */
const staysInside = (block: Block) => isTextBlock(block) || block.type === "page";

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
  // Decided when the run is first drawn: one that begins to be skipped while it is in sight vanishes for a moment in
  // some browsers, and their selection with it.
  const [canSkip, setSkips] = useState(() => blocks.length > 8 && blocks.every(staysInside));
  if (canSkip && !blocks.every(staysInside)) setSkips(false);
  // Another estimate for the same run would end the browser's hold on what is in sight: the text would jump
  // whenever somebody adds a line above.
  const [estimate] = useState(() => `auto ${blocks.length * 32}px`);
  return (
    <div
      className={canSkip ? "block-run skipped-far-off" : "block-run"}
      style={canSkip ? { containIntrinsicBlockSize: estimate } : undefined}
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

interface ShellRunsProps {
  blocks: readonly Block[];
  state: ListState;
  drag: BlockDrag;
  shared: SharedShellProps;
}

/** The blocks of a list. Each run is given only what concerns its own blocks, and so seldom drawn anew. */
export function ShellRuns({ blocks, state, drag, shared }: ShellRunsProps) {
  const [division] = useState(() => new ShellDivision());
  let numbered = 0;
  return division.runsOf(blocks).map((run) => {
    const numberedBefore = numbered;
    numbered = numberedAtEnd(run.blocks, numbered);
    const holds = (id: string | undefined | null) => !!id && run.blocks.some((block) => block.id === id);
    const someOf = (ids: readonly string[]) => (ids.some(holds) ? ids : noIds);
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
        dropHint={holds(drag.dropHint?.blockId) ? drag.dropHint : null}
        draggingIds={someOf(drag.draggingIds)}
        selectedIds={someOf(state.selectedIds)}
        shared={shared}
      />
    );
  });
}
