import { Maximize2, Plus } from "lucide-react";
import { Fragment, useId } from "react";
import { rowTitle } from "../../../model/databaseIndex.ts";
import type { Column, Row } from "../../../model/records.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { CardProperty } from "../../cells/CardProperty.tsx";
import { isTagType } from "../../engine/properties/propertyTypes.ts";
import { optionColor } from "../../engine/properties/tagOptions.ts";
import {
  cellForGroupKey,
  groupKeys,
  groupLabel,
  hasOwnName,
  noGroupKey,
  rowsByGroup,
} from "../../engine/rows/grouping.ts";
import type { LayoutProps } from "../../views/databaseView.ts";
import { NewPageButton, RowTitle } from "../ListLayout.tsx";
import { boardProperty, slotIndex } from "./boardDrop.ts";
import { limitColumns } from "./limitColumns.ts";
import { useCardDrag } from "./useCardDrag.ts";
import "./boardLayout.css";

const noRows: readonly Row[] = [];

/** Rows as cards, in a column for each value of one property. */
export function BoardLayout({ view }: LayoutProps) {
  const property = boardProperty(view.block);
  if (property) return <Board view={view} property={property} />;
  return (
    <div className="board-empty">
      <p>Add a status, select, or multi-select property to group this board.</p>
      <Button onClick={() => view.addProperty("status")}>Add status</Button>
    </div>
  );
}

function Board({ view, property }: LayoutProps & { property: Column }) {
  const { block, filteredRows } = view;
  const drag = useCardDrag(view, property);
  const groups = rowsByGroup(property, filteredRows);
  const keys = groupKeys(property, block.rows);
  const { view: limited, columnLimit } = limitColumns(view, keys.length);
  return (
    <div className="database-board" data-drag-scroll="" {...drag.board(groups)}>
      {keys.slice(0, columnLimit).map((key) => (
        <BoardColumn
          key={key}
          view={limited}
          property={property}
          groupKey={key}
          rows={groups.get(key) ?? noRows}
          drag={drag}
        />
      ))}
      {keys.length > columnLimit && view.loadMoreButton(view.rowLimit + keys.length - columnLimit)}
    </div>
  );
}

interface BoardColumnProps extends LayoutProps {
  property: Column;
  groupKey: string;
  rows: readonly Row[];
  drag: ReturnType<typeof useCardDrag>;
}

function BoardColumn({ view, property, groupKey, rows, drag }: BoardColumnProps) {
  const { databases, people, draggedRowId, rowLimit } = view;
  const hasValue = groupKey !== noGroupKey;
  const label = groupLabel(property, groupKey, databases, people);
  const nameId = useId();
  const cards = rows.slice(0, rowLimit);
  const slot = drag.isSorted ? -1 : slotIndex(cards, groupKey, drag.place, draggedRowId);
  const room = <div className="board-slot" style={{ blockSize: drag.height }} />;
  const addRow = () => view.addRow({ [property.id]: cellForGroupKey(property, groupKey) }, true);

  return (
    <section
      className="board-column"
      aria-labelledby={nameId}
      data-color={hasValue ? optionColor(property, groupKey) : "gray"}
      data-drop={drag.place?.key === groupKey || undefined}
      {...drag.column(groupKey, rows)}
    >
      <header>
        <span className="color-dot" aria-hidden="true" />
        <span
          id={nameId}
          className="board-column-name"
          dir={hasOwnName(property, groupKey, label) ? "auto" : undefined}
        >
          {label}
        </span>
        <span className="board-column-count">{rows.length}</span>
        <IconButton icon={Plus} size={15} label="Add a page" onClick={addRow} />
      </header>
      {cards.map((row, index) => (
        <Fragment key={row.id}>
          {slot === index && room}
          <BoardCard view={view} property={property} row={row} groupKey={groupKey} drag={drag} />
        </Fragment>
      ))}
      {slot >= cards.length && room}
      {view.loadMoreButton(rows.length)}
      <NewPageButton onClick={addRow} />
    </section>
  );
}

type BoardCardProps = Omit<BoardColumnProps, "rows"> & { row: Row };

function BoardCard({ view, property, row, groupKey, drag }: BoardCardProps) {
  const { block, visibleColumns, draggedRowId } = view;
  const shown = visibleColumns.slice(1).filter((column) => column !== property);
  const [tags, rest] = [true, false].map((isTag) => shown.filter(({ type }) => isTagType(type) === isTag));
  const propertiesOf = (columns: readonly Column[] = []) =>
    columns.map((column) => <CardProperty key={column.id} view={view} row={row} column={column} />);
  return (
    <button
      type="button"
      className="board-card"
      data-navigates=""
      data-live-row={row.id}
      data-dragged={draggedRowId === row.id ? (drag.isSorted ? "faint" : "folded") : undefined}
      data-landed={drag.landedId === row.id || undefined}
      onClick={() => view.showRow(row.id)}
      {...drag.card(groupKey, row)}
    >
      <span className="board-card-properties">{propertiesOf(tags)}</span>
      <span className="board-card-title">
        {row.icon && <PageIcon icon={row.icon} />}
        <RowTitle title={rowTitle(block, row)} />
        <Maximize2 size={13} className="board-card-opens" aria-hidden="true" />
      </span>
      <span className="board-card-properties">{propertiesOf(rest)}</span>
    </button>
  );
}
