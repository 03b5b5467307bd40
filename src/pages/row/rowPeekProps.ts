import type { DatabaseBlock, Row } from "../../model/records.ts";
import type { RowOpenRequest } from "../../seams/workspaceContexts.ts";
import type { PageViewProps } from "../view/pageViewProps.ts";

/** The row that is open beside, over or in place of a page. */
export interface OpenRow extends RowOpenRequest {
  mode: NonNullable<RowOpenRequest["mode"]>;
  /** For a row of a database that stands on the page of another row: that one, which comes back. */
  within?: OpenRow;
  /** Its closing animation runs. */
  leaving?: boolean;
}

export interface RowPeekProps {
  request: OpenRow;
  database: DatabaseBlock;
  /** The row, or the row template for a request of one. */
  row: Row;
  /** The page view's own properties, for everything a row asks of its host. */
  view: PageViewProps;
  /** Changes the database as it is by then: the row, and whatever comes and goes with it. */
  changeDatabase(change: (database: DatabaseBlock) => DatabaseBlock): void;
  /** Shows the same row in another way, or another row. */
  show(request: OpenRow): void;
  close(): void;
  /** Without animation: the row is gone, or another page opens. */
  closeNow(): void;
}
