import { queueMentionNotification } from "../../cloud/notifications/outbox.ts";
import { idList } from "../../model/databaseIndex.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { CellValue, Column, Row } from "../../model/records.ts";
import { useBlockPlace } from "../../seams/workspaceContexts.ts";
import { isTicked, tagList } from "../engine/cells/cellValues.ts";
import { hasNumberDisplay } from "../engine/cells/numberFormat.ts";
import { ButtonCell } from "./button/ButtonCell.tsx";
import { ComputedCell } from "./ComputedCell.tsx";
import type { CellHost } from "./cellHost.ts";
import { DateCell } from "./DateCell.tsx";
import { FilesCell } from "./FilesCell.tsx";
import { isLinkType, LinkCell } from "./LinkCell.tsx";
import { NumberCell } from "./NumberCell.tsx";
import { NumberDisplay } from "./NumberDisplay.tsx";
import { PersonCell } from "./PersonCell.tsx";
import { propertyName } from "./propertyName.ts";
import { RelationCell } from "./relation/RelationCell.tsx";
import { TagCell } from "./TagCell.tsx";
import { TextCell, WrapTextCell } from "./TextCell.tsx";
import "./cells.css";

export interface CellEditorProps {
  view: CellHost;
  row: Row;
  column: Column;
}

/** The value of a formula, a rollup or a stamp, with the number settings of its property. */
function DerivedCell({ view, row, column }: CellEditorProps) {
  const result = view.cellOf(row, column);
  const { value } = result;
  return column.type === "rollup" && typeof value === "number" && hasNumberDisplay(column.number) ? (
    <span className="cell-computed cell-number">
      <NumberDisplay value={value} column={column} />
    </span>
  ) : (
    <ComputedCell result={result} column={column} />
  );
}

/** People in a cell; whoever is added hears of it. */
function AssignCell({ view, row, column }: CellEditorProps) {
  const place = useBlockPlace();
  const selected = idList(row.cells[column.id]);
  const { id: databaseId, rows } = view.block;

  const assign = (people: string[]) => {
    view.setCell(row.id, column.id, people);
    // A row template is nobody's task, and leads nowhere.
    if (!place || !rows.some(({ id }) => id === row.id)) return;
    for (const userId of people.filter((id) => !selected.includes(id))) {
      queueMentionNotification({
        kind: "assign",
        userIds: [userId],
        pageId: place.pageId,
        blockId: databaseId,
        rowId: row.id,
        key: `assign:${databaseId}:${row.id}:${column.id}:${userId}`,
      });
    }
  };
  return <PersonCell name={propertyName(column)} selected={selected} onChange={assign} />;
}

/** One cell of a database, edited in place: in a table as on the page of a row. */
export function CellEditor(props: CellEditorProps) {
  const { view, row, column } = props;
  const { type } = column;
  const name = propertyName(column);
  const value = row.cells[column.id];
  const onChange = (next: CellValue) => view.setCell(row.id, column.id, next);

  const form = cellFormOf(type);
  switch (form) {
    case "files":
      return <FilesCell name={name} value={value} onChange={onChange} />;
    case "relation":
      return <RelationCell {...props} />;
    case "person":
      return <AssignCell {...props} />;
    case "checkbox":
      return (
        <input
          type="checkbox"
          className="checkbox"
          aria-label={name}
          translate="no"
          checked={isTicked(value)}
          onChange={(event) => onChange(event.target.checked)}
        />
      );
    case "select":
    case "multiselect":
      return (
        <TagCell
          column={column}
          selected={tagList(column, value)}
          rows={view.block.rows}
          onChange={(tags, created) =>
            view.setCell(row.id, column.id, form === "multiselect" ? tags : (tags[0] ?? ""), created)
          }
        />
      );
    case "date":
      return <DateCell name={name} value={value} onChange={onChange} />;
    case "number":
      return <NumberCell column={column} value={value} onChange={onChange} />;
    case "text": {
      if (isLinkType(type)) return <LinkCell type={type} name={name} value={value} onChange={onChange} />;
      const Editor = column.wrap ? WrapTextCell : TextCell;
      return <Editor name={name} value={value} onChange={onChange} />;
    }
    case null:
      return type === "button" ? <ButtonCell {...props} /> : <DerivedCell {...props} />;
  }
}
