/*
 * Changes cells, icons and covers of rows that are already in one database. The entries are worked
 * through first and the new rows only gathered in memory, so an entry that throws leaves nothing
 * written. After that the cells are stored in one update, and relations follow by a separate path,
 * since their titles must first be matched to rows of another database. The summary then compares
 * the database before and after to tell which of the named rows really changed.
 */
import { setRelationCells } from "../../../database/engine/relations/setRelationCell.ts";
import { findRow } from "../../../database/engine/rows/findRow.ts";
import { stampRow } from "../../../database/engine/rows/stampRow.ts";
import { rowTitle } from "../../../model/databaseIndex.ts";
import { mapShared } from "../../../model/mapShared.ts";
import { deepEqual, isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { isBlankValue, looseCellValue } from "../looseCells.ts";
import { RowNames } from "../relatedRows.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { parseRowIconCover, type RowLook } from "../toolRecords.ts";
import { finishLinks } from "./finishLinks.ts";
import { type PlanRecord, planList, planRecord, planText } from "./planValues.ts";
import { noRowsMatched, severalRowsMatch, summarizeRows } from "./rowNames.ts";
import { isClosedToTools, NewTags, rowSpecialKeys } from "./rowValues.ts";
import { summarizeMisses } from "./summarizeBuild.ts";
import { WorkspaceBuilder } from "./workspaceBuilder.ts";

/**
 * For icon and cover, undefined keeps the old value and any other empty value removes it. A new
 * cover drops `coverPosition`, which belonged to the old picture; the position stays only together
 * with the old cover.
 */
function withLook(row: Row, { icon, cover }: RowLook): Row {
  const { icon: oldIcon, cover: oldCover, coverPosition, ...rest } = row;
  return {
    ...rest,
    ...(icon === undefined ? oldIcon && { icon: oldIcon } : icon && { icon }),
    ...(cover === undefined
      ? oldCover && { cover: oldCover, ...(coverPosition && { coverPosition }) }
      : cover && { cover }),
  };
}

/** Changes rows of one database in the middle of a call. */
class RowChanges {
  /** The changed rows by their ids, in the order in which they were named. */
  readonly rows = new Map<string, Row>();
  readonly tags = new NewTags();
  /** What rows are to link to by title: by property, then by row. */
  readonly links = new Map<string, Map<string, unknown>>();

  constructor(
    readonly builder: WorkspaceBuilder,
    readonly database: DatabaseBlock,
  ) {}

  change(row: Row, values: PlanRecord): void {
    const look = parseRowIconCover(values);
    if (look.cover !== undefined && row.passwordLocked)
      throw new BuildError(
        `The page of "${rowTitle(this.database, row)}" is password-locked, and so is its cover.`,
      );
    // A copy, because the row still belongs to the workspace that was given, which has to stay as
    // it is.
    const cells = { ...row.cells };
    for (const [name, value] of Object.entries(values)) {
      // These keys are no properties, so `builder.column` would refuse them.
      if (rowSpecialKeys.includes(name)) continue;
      const column = this.builder.column(this.database, name);
      if (isClosedToTools(column)) throw refusal(column);
      if (column.type === "relation") {
        const links = this.links.get(column.id) ?? new Map<string, unknown>();
        // When two entries set the same relation of one row, the later value replaces the earlier
        // one.
        this.links.set(column.id, links.set(row.id, value));
      } else if (isBlankValue(value)) delete cells[column.id];
      else {
        const cell = looseCellValue(column, value, this.builder.context.people, row.cells[column.id]);
        if (cell === undefined)
          throw new BuildError(`${JSON.stringify(value)} isn't a valid ${column.type} for "${column.name}".`);
        cells[column.id] = cell;
        this.tags.note(column, cell);
      }
    }
    const next = withLook({ ...row, cells }, look);
    // Setting Hours to 9 where it is 9 already keeps the same row object without a new stamp. The
    // row is still noted, as its links may change later and an empty map would count as no match.
    this.rows.set(row.id, deepEqual(next, row) ? row : stampRow(next, this.builder.context.by));
  }

  /**
   * Rows go in before relations: they were copied before any link was set, so storing them last
   * would put the old links back.
   */
  write(): void {
    const { edits, pending, context } = this.builder;
    const { id: databaseId } = this.database;
    edits.update(databaseId, (latest) => ({
      ...this.tags.addTo(latest),
      rows: mapShared(latest.rows, (row) => this.rows.get(row.id) ?? row),
    }));
    for (const [columnId, links] of this.links) {
      // Blank values need no search for titles, so those cells are emptied at once; the others
      // wait in `pending` for `finishLinks`.
      const emptied = [...links].filter(([, titles]) => isBlankValue(titles));
      const none = new Map(emptied.map(([rowId]) => [rowId, []]));
      setRelationCells(edits, { databaseId, propertyId: columnId }, none, context.by);
      for (const [rowId, titles] of links)
        if (!none.has(rowId)) pending.push({ databaseId, rowId, columnId, titles, isWhole: true });
    }
    finishLinks(this.builder);
  }
}

const refusal = ({ name, type }: Column) =>
  new BuildError(
    type === "files"
      ? `"${name}" holds files, which only a person can add.`
      : `"${name}" is a ${type} and is worked out by itself, so it can't be set.`,
  );

/** Changes values of rows, which are found by their titles or ids. */
export const updateRows: WritingTool = (workspace, args, context) => {
  const builder = new WorkspaceBuilder(workspace, context);
  const database = builder.get(args.database);
  const names = new RowNames(database);
  const changes = new RowChanges(builder, database);
  const missing: string[] = [];
  for (const entry of planList(args.rows).map(planRecord)) {
    const name = planText(entry, "id") || planText(entry, "title");
    const ids = names.findAll(name);
    if (ids.length > 1) throw severalRowsMatch(database, name, ids);
    const [id = ""] = ids;
    // A row named twice goes on from its first change. With Hours 9 in one entry and Paid true in
    // the next, starting again from the database would lose the 9.
    const row = changes.rows.get(id) ?? findRow(database, id);
    if (!row) missing.push(name);
    else if (isPlainObject(entry.set)) changes.change(row, entry.set);
    else throw new BuildError(`Give "${name}" its new values by property name in set.`);
  }
  // Some names without a match are only reported in the summary; the call fails when no row was
  // found at all.
  if (changes.rows.size === 0) throw noRowsMatched(database);
  changes.write();
  const after = builder.get(database.id);
  const changed = [...changes.rows.keys()].flatMap((id) => {
    const row = findRow(after, id);
    // Compared by identity, which also catches rows where only links changed and leaves out those
    // that kept their object.
    return row && row !== findRow(database, id) ? [row] : [];
  });
  return builder.finish(builder.pageOf(database.id)?.id ?? "", [
    ...(changed.length > 0 ? [summarizeRows((count) => `Change ${count} in`, after, changed)] : []),
    ...(missing.length > 0 ? [`Not found: ${missing.join(", ")}`] : []),
    ...summarizeMisses(builder),
  ]);
};
