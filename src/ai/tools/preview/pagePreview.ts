/** What a change would do to one page, or to the page of a row. */
export interface PagePreview {
  id: string;
  title: string;
  icon: string;
  isNew: boolean;
  /** The title of the page that a new one, or a row, stands in. */
  parent?: string;
  /** It takes the full width from now on. */
  widened: boolean;
  databases: DatabasePreview[];
  /** The rows of tiles; empty when every tile stays as it is. */
  dashboard: TilePreview[][];
  /** Names of views and modules that go. */
  removedViews: string[];
  text: { added: string[]; removed: string[]; changed: ValueChange[] };
  /** What stands elsewhere on the page. */
  moved: string[];
}

interface TextChange {
  from: string;
  to: string;
}

/** `name` tells what holds the value; a text speaks for itself. */
export interface ValueChange extends TextChange {
  name?: string;
}

export interface DatabasePreview {
  title: string;
  isNew: boolean;
  columns: { name: string; type: string; isNew: boolean }[];
  /** The first rows of a new database, one text for each column. */
  sample: string[][];
  rowCount: number;
  /** Titles of rows that an existing database gets. */
  added: string[];
  deleted: string[];
  /** Those of them on whose pages something is written. */
  deletedPages: string[];
  /** Properties that hold something else from now on. */
  retyped: (TextChange & { name: string })[];
  /** Names of tabs that go. */
  removedTabs: string[];
  changed: { title: string; cells: (TextChange & { name: string })[] }[];
}

export interface TilePreview {
  name: string;
  /** The type of a chart, else the layout of the view, or "module". */
  kind: string;
  state: "new" | "changed" | "same";
}
