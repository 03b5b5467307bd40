/*
 * Draws the menu of one block. A columns block gets layouts and column changes, another block gets
 * kinds to turn into and colours; moving and copying are added where isTouchFirst says so, and
 * duplicate and delete stand at the end. Changes go through the operations of fx, mostly by the
 * block's id, and setBlockMenuFor(null) asks for the menu to be closed.
 */
import { ArrowDown, ArrowUp, Clipboard, Columns3, Copy, Trash2, X } from "lucide-react";
import { useContext, useEffect, useRef } from "react";
import { AccountContext } from "../../cloud/account/accountContext.ts";
import { maxColumns } from "../../model/blocks/moveBlocks.ts";
import type { ColumnsBlock } from "../../model/records.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import type { BlockOperations } from "../blockList.ts";
import { applyColumnLayout, columnLayouts } from "../list/columnLayouts.ts";
import { writeOnAt } from "../list/operations/writeOn.ts";
import { copyBlocks } from "../move/selection/copyBlocks.ts";
import { ColorGrids } from "./ColorGrids.tsx";
import { LayoutBars } from "./LayoutBars.tsx";
import type { BlockShellProps } from "./shellProps.ts";
import { isTouchFirst } from "./touchFirst.ts";
import "./blockMenu.css";

function ColumnChoices({ set, fx }: { set: ColumnsBlock; fx: BlockOperations }) {
  const changeLayout = (widths: readonly number[]) => {
    // The callback receives the block as it is at the time of the change, so its type is checked
    // again; a block of another type is given back as it was.
    fx.changeBlock(set.id, (block) => (block.type === "columns" ? applyColumnLayout(block, widths) : block));
    // The layouts are plain buttons and not menu items, so closing is asked for here.
    fx.setBlockMenuFor(null);
  };
  // Layouts with a single width are left out, and a column can be added only below maxColumns. The
  // labels count from 1, so index 0 reads "Remove column 1", while the operation goes by the
  // column's id.
  return (
    <>
      <MenuCaption>Layout</MenuCaption>
      <div className="layout-grid" role="group" aria-label="Change layout">
        {columnLayouts
          .filter((layout) => layout.widths.length > 1)
          .map(({ id, label, widths }) => (
            <button
              key={id}
              type="button"
              role="menuitem"
              aria-label={`Change layout to ${label}`}
              title={label}
              onClick={() => changeLayout(widths)}
            >
              <LayoutBars widths={widths} />
            </button>
          ))}
      </div>
      {set.columns.length < maxColumns && (
        <MenuItem icon={Columns3} label="Add a column" onSelect={() => fx.addColumnToLayout(set.id)} />
      )}
      {set.columns.map((column, index) => (
        <MenuItem
          key={column.id}
          icon={X}
          label={`Remove column ${index + 1}`}
          onSelect={() => fx.removeColumnFromLayout(set.id, column.id)}
        />
      ))}
    </>
  );
}

function BlockChoices({ block, fx }: Pick<BlockShellProps, "block" | "fx">) {
  // May be empty; then the caption and the divider are left out too and the menu begins with the
  // colours.
  const kinds = fx.turnIntoButtons(block);
  return (
    <>
      {kinds.length > 0 && (
        <>
          <MenuCaption>Turn into</MenuCaption>
          <div className="kind-grid">
            {kinds.map(({ type, label, icon, run }) => (
              <MenuItem key={type} icon={icon} label={label} onSelect={run} />
            ))}
          </div>
          <MenuDivider />
        </>
      )}
      <ColorGrids grids={fx.colorGrids(block)} />
    </>
  );
}

/** What elsewhere keys do, for those who have only their fingers. */
function FingerChoices({ block, pages, fx }: Pick<BlockShellProps, "block" | "pages" | "fx">) {
  const account = useContext(AccountContext);
  // Nothing is awaited before copyBlocks, so it starts within the click itself, which browsers can
  // demand for access to the clipboard. The menu is told to close first, so a failure is reported
  // through the account's notice; without an account context it passes silently.
  const copy = async () => {
    fx.setBlockMenuFor(null);
    if (!(await copyBlocks([block], pages)))
      account?.notify("The browser did not let Ruvel copy. Nothing was removed.", "error");
  };
  return (
    <>
      <MenuItem icon={ArrowUp} label="Move block up" onSelect={() => fx.moveBlock(block.id, -1)} />
      <MenuItem icon={ArrowDown} label="Move block down" onSelect={() => fx.moveBlock(block.id, 1)} />
      <MenuDivider />
      <MenuItem icon={Clipboard} label="Copy" onSelect={() => void copy()} />
    </>
  );
}

/** What can be done with a block as a whole. It hangs from the block's drag handle. */
export function BlockMenu({ block, pages, fx }: BlockShellProps) {
  const handle = useRef<HTMLElement>(null);
  const { id } = block;
  // Only the cleanup does anything: it runs when the menu goes away, by whichever choice or key,
  // so no single choice has to call writeOnAt itself.
  useEffect(() => () => writeOnAt(document, id), [id]);
  // The hidden span is a foothold in the DOM, from which the ref climbs to the frame of the block
  // and finds the handle. It stands before the menu, so React sets this ref ahead of the menu's
  // layout effects.
  return (
    <>
      <span
        hidden
        ref={(here) => {
          // The frame may hold further blocks with handles of their own. querySelector takes the
          // first one, which is this block's, because BlockShell draws its controls before its
          // content.
          const frame = here?.closest(".block-shell");
          if (frame) handle.current = frame.querySelector<HTMLElement>(".drag-handle");
        }}
      />
      <FloatingMenu
        anchorRef={handle}
        align="right"
        className="block-context"
        label="Block options"
        onClose={() => fx.setBlockMenuFor(null)}
      >
        {block.type === "columns" ? (
          <ColumnChoices set={block} fx={fx} />
        ) : (
          <BlockChoices block={block} fx={fx} />
        )}
        <MenuDivider />
        {isTouchFirst() && <FingerChoices {...{ block, pages, fx }} />}
        <MenuItem
          icon={Copy}
          label="Duplicate"
          shortcut="duplicate"
          onSelect={() => fx.duplicateBlock(block.id)}
        />
        <MenuItem icon={Trash2} label="Delete" isDangerous onSelect={() => fx.removeBlock(block.id)} />
      </FloatingMenu>
    </>
  );
}
