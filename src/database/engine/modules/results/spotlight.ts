/*
 * Chooses one row of a database and makes a card of it: a pinned row, the latest, or one for the
 * day. A pinned row is looked up in the whole database and may turn out locked; the other two are
 * picked from the selected rows by the largest size. cardOf then gathers name, cover and a few
 * properties.
 */
import { nestedLists } from "../../../../model/blocks/blockWalk.ts";
import { fnv1a } from "../../../../model/fnv1a.ts";
import type { Block, MediaRef, Row } from "../../../../model/records.ts";
import { findRow } from "../../rows/findRow.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult, RecordCard } from "../moduleResult.ts";
import { cellText, rowNamer } from "../rows/rowTexts.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { lockedRow } from "./lockedRow.ts";

const mostProperties = 3;

/** The first picture on a page, in columns and nested lines, too. */
function firstImage(blocks: readonly Block[]): MediaRef | undefined {
  // Goes into each block before the next, so a picture in a column wins over one further down the
  // page.
  for (const block of blocks) {
    if (block.type === "image" && block.dataUrl) return block.dataUrl;
    for (const list of nestedLists(block)) {
      const found = firstImage(list);
      if (found) return found;
    }
  }
  return undefined;
}

function cardOf(config: ModuleConfig, selection: RowSelection, row: Row): RecordCard {
  const { database, pageId } = selection;
  // Columns that are gone and empty texts drop out before the cut to three, so with four chosen
  // and the first one empty the other three show.
  const props = (config.options?.props ?? []).flatMap((id) => {
    const column = database.columns.find((one) => one.id === id);
    const text = column && cellText(selection, row, column);
    return text ? [{ name: column.name, text }] : [];
  });
  const cover = firstImage(row.blocks ?? []);
  return {
    rowId: row.id,
    databaseId: database.id,
    pageId,
    name: rowNamer(selection, config.roles?.name)(row),
    ...(row.icon && { icon: row.icon }),
    ...(cover && { cover }),
    props: props.slice(0, mostProperties),
  };
}

/** The seed lets two tiles over one database show different rows. */
export function spotlightResult(
  config: ModuleConfig,
  selection: RowSelection,
  now: Date,
  seed: string,
): ModuleResult {
  const card = (row: Row | undefined): ModuleResult => ({
    shape: "record",
    record: row ? cardOf(config, selection, row) : null,
  });
  const pick = config.options?.pick ?? "daily";
  if (pick === "pinned") {
    const [rowId = ""] = config.narrow?.pinned ?? [];
    const row = findRow(selection.database, rowId);
    // A row that no longer exists gives an empty record, a hidden one a locked card without
    // properties.
    if (!row || !selection.isHidden(row)) return card(row);
    return { shape: "record", record: { ...lockedRow(selection, rowId), props: [] } };
  }
  const isLatest = pick === "latest";
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join("-");
  // The hash of day, seed and id serves as a draw without chance: it gives the same row all day
  // and another order the next.
  const sizes = selection.read(
    "size",
    ({ id, createdAt = 0 }) => (isLatest ? createdAt : fnv1a(`${day}|${seed}|${id}`)),
    [],
  );
  // Without rows this is 0, which is found at no position, and the record is null.
  const most = sizes.reduce((a, b) => Math.max(a, b), 0);
  // On a tie the latest takes the last row and the daily pick the first: sizes 5, 9, 9 give
  // position 2 or 1.
  return card(selection.rows[isLatest ? sizes.lastIndexOf(most) : sizes.indexOf(most)]);
}
