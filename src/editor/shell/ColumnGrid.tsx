/*
 * Lays the columns of a block side by side in a CSS grid and gives each one a nested editor. That
 * editor's component comes from a context, so nothing is drawn where no editor has provided it.
 * Edits flow back through the shell's operations under the ids of the set and the column. A column
 * that reports itself empty is removed, and the caret moves to a neighbour.
 */
import { use } from "react";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import type { ColumnsBlock } from "../../model/records.ts";
import { columnGridTemplate, columnWidths } from "../list/columnLayouts.ts";
import { focusBlock } from "../text/focusBlock.ts";
import { type ContentProps, NestedEditorContext } from "./shellProps.ts";
import "./columnGrid.css";

/** A set of columns, each with an editor of its own. */
export function ColumnGrid({ shell }: ContentProps<ColumnsBlock>) {
  const { block: set, fx, toc, pages, sourcePageId, canCreatePage, canOpenPage, canMoveBlocks } = shell;
  const Editor = use(NestedEditorContext);
  if (!Editor) return null;

  // Evens out by dropping the stored width of each column, so no equal shares need to be computed
  // here.
  const makeEven = () =>
    fx.changeBlock(set.id, (block) => {
      // The callback is typed for any block, so this check narrows it and hands other kinds back
      // unchanged.
      if (block.type !== "columns") return block;
      return { ...block, columns: block.columns.map(({ width: _width, ...column }) => column) };
    });
  // The caret goes where a backspace would lead: emptying column 2 picks the last text block of
  // column 1, at its end. Column 0 has nothing before it, so the first text block of column 1 is
  // taken, at offset 0.
  const removeEmptied = (index: number) => {
    const neighbour = set.columns[index - 1] ?? set.columns[index + 1];
    const next = index > 0 ? neighbour?.blocks.findLast(isTextBlock) : neighbour?.blocks.find(isTextBlock);
    fx.removeColumnFromLayout(set.id, set.columns[index]?.id ?? "");
    // A neighbour without a text block leaves the focus alone.
    if (next) focusBlock(next.id, index > 0 ? "end" : 0);
  };

  return (
    <div
      className={set.gap === "tight" ? "columns-block gap-tight" : "columns-block"}
      data-count={Math.min(set.columns.length, 5)}
      style={{ gridTemplateColumns: columnGridTemplate(columnWidths(set)) }}
    >
      {set.columns.map((column, index) => (
        <div key={column.id} className="layout-column">
          {index > 0 && (
            <div
              className="column-resizer"
              role="separator"
              aria-orientation="vertical"
              aria-label="Drag to resize columns"
              title="Drag to resize · double-click to even out"
              onPointerDown={(event) => fx.startColumnResize(event, set, index)}
              onDoubleClick={makeEven}
            />
          )}
          <Editor
            nesting="column"
            inColumn
            tocSource={toc ?? []}
            blocks={column.blocks}
            onChange={(blocks) => fx.updateColumn(set.id, column.id, blocks)}
            onEmptied={() => removeEmptied(index)}
            pages={pages}
            sourcePageId={sourcePageId}
            onCreatePage={canCreatePage ? fx.onCreatePage : undefined}
            onOpenPage={canOpenPage ? fx.onOpenPage : undefined}
            onMoveBlockToPage={canMoveBlocks ? fx.onMoveBlockToPage : undefined}
          />
        </div>
      ))}
    </div>
  );
}
