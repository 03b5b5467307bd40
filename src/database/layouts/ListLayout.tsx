import { Plus } from "lucide-react";
import { rowTitle } from "../../model/databaseIndex.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { CardProperty } from "../cells/CardProperty.tsx";
import type { LayoutProps } from "../views/databaseView.ts";
import "./listLayout.css";

/** One line a row, which opens its page. */
export function ListLayout({ view }: LayoutProps) {
  const { block, filteredRows, rowLimit, visibleColumns } = view;
  return (
    <div className="database-list">
      {filteredRows.slice(0, rowLimit).map((row) => (
        <button
          key={row.id}
          type="button"
          className="list-row"
          data-navigates=""
          data-live-row={row.id}
          onClick={() => view.showRow(row.id)}
        >
          {row.icon && <PageIcon icon={row.icon} />}
          <RowTitle title={rowTitle(block, row)} />
          <span className="list-row-properties">
            {visibleColumns.slice(1).map((column) => (
              <CardProperty key={column.id} view={view} row={row} column={column} />
            ))}
          </span>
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
