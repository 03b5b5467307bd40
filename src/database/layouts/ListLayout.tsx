import { Plus } from "lucide-react";
import { type CSSProperties, useRef } from "react";
import { rowTitle } from "../../model/databaseIndex.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { CardProperty } from "../cells/CardProperty.tsx";
import { showsFigures } from "../cells/showsFigures.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { listColumns, useListLines } from "./useListLines.ts";
import "./listLayout.css";

/** One line a row, which opens its page. */
export function ListLayout({ view }: LayoutProps) {
  const { block, filteredRows, rowLimit, visibleColumns } = view;
  const shown = visibleColumns.slice(1);
  const figures = new Set(shown.filter((column) => showsFigures(view, column)));
  const list = useRef<HTMLDivElement>(null);
  useListLines(list, shown);
  return (
    <div ref={list} className="database-list" style={{ "--columns": listColumns(shown) } as CSSProperties}>
      {filteredRows.slice(0, rowLimit).map((row) => (
        <button
          key={row.id}
          type="button"
          className="list-row"
          data-navigates=""
          data-live-row={row.id}
          onClick={() => view.showRow(row.id)}
        >
          <span className="list-row-title">
            {row.icon && <PageIcon icon={row.icon} />}
            <RowTitle title={rowTitle(block, row)} />
          </span>
          {shown.map((column) => (
            <span key={column.id} className="list-value" data-figures={figures.has(column) || undefined}>
              <CardProperty view={view} row={row} column={column} />
            </span>
          ))}
        </button>
      ))}
      {view.loadMoreButton(filteredRows.length)}
      <NewPageButton onClick={() => view.addRow({}, true)} />
    </div>
  );
}

/** The name of a row; the word for rows without one belongs to the interface. */
export function RowTitle({ title }: { title: string }) {
  return (
    <span className="row-name" dir="auto" data-empty-title={title === "Untitled" ? true : undefined}>
      {title}
    </span>
  );
}

export function NewPageButton({ onClick }: { onClick(): void }) {
  return (
    <Button variant="quiet" icon={Plus} className="new-row-page" onClick={onClick}>
      New page
    </Button>
  );
}
