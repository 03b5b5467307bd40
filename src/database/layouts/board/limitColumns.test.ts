import { expect, test } from "vitest";
import type { DatabaseView } from "../../views/databaseView.ts";
import { limitColumns } from "./limitColumns.ts";

test.each([
  [10, 50, 150],
  [50, 10, 190],
  [10_000, 1, 199],
])("a board of %i columns draws %i of 200 cards in each, and offers %i more", (columns, cards, more) => {
  const view = { rowLimit: 50, loadMoreButton: (total: number) => total - 50 } as DatabaseView;
  const { view: limited, columnLimit } = limitColumns(view, columns);
  expect([limited.rowLimit, limited.loadMoreButton(200), columnLimit]).toEqual([cards, more, 250]);
});
