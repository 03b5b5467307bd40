/*
 * Finds out whether publishing would reveal rows that a filter hides, and holds the note that says
 * so. It walks the blocks of the chosen pages, also nested ones, and stops at the first database
 * whose view shows fewer rows than it has.
 */
import { databaseCells } from "../../database/engine/computing/databaseCells.ts";
import { applicableFilters, shownRows } from "../../database/engine/views/shownRows.ts";
import { nestedLists } from "../../model/blocks/blockWalk.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { getPeople } from "../../model/people.ts";
import type { Block, Page } from "../../model/records.ts";

/** Whether readers of published pages see rows that a filter hides from whoever publishes them. */
export function publishesHiddenRows(chosen: readonly Page[], pages: PageMap): boolean {
  const hidesRows = (block: Block): boolean => {
    if (block.type !== "database") return nestedLists(block).some((list) => list.some(hidesRows));
    // Spares the work of computing cells for a database without an effective filter.
    if (applicableFilters(block).length === 0) return false;
    // A filter alone is not enough; it has to drop a row. With three rows and one filtered out, 2
    // < 3 gives true.
    return shownRows(databaseCells(block, indexDatabases(pages), getPeople())).length < block.rows.length;
  };
  return chosen.some(({ blocks }) => blocks.some(hidesRows));
}

export const hiddenRowsNote = "A filter hides some rows here. Readers will see them all.";
