import { addRows } from "../../database/engine/rows/addRows.ts";
import { defaultRowCells } from "../../model/constructors.ts";
import { type DatabaseEntry, indexDatabases } from "../../model/databaseIndex.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { Column, DatabaseBlock, Row, Workspace } from "../../model/records.ts";
import { newToolId } from "../markdown/newToolId.ts";
import { isClosedToTools, NewTags } from "../tools/build/rowValues.ts";
import { WorkspaceBuilder } from "../tools/build/workspaceBuilder.ts";
import { isBlankValue } from "../tools/looseCells.ts";
import { RowNames, readLinks } from "../tools/relatedRows.ts";
import { McpToolError, NothingThere, type ToolContext } from "../tools/tool.ts";
import { nameKey } from "../tools/toolRecords.ts";
import { coerceCellValue, refuseValue } from "./coerceCellValue.ts";
import { readId, refusals } from "./toolCalls.ts";

export const maxRowsPerCall = 500;

interface AddedRows {
  databaseId: string;
  rowIds: string[];
  /** Names in relations that no row has. */
  unmatched: string[];
  /** Rows that were found for a relation that links to one only, and has it already. */
  notLinked: string[];
}

type FindDatabase = (id: string) => DatabaseEntry | undefined;

/** Reads rows that map the names of properties to values into rows of one database. */
class RowReader {
  readonly unmatched: string[] = [];
  readonly notLinked: string[] = [];
  readonly tags = new NewTags();
  readonly #related = new Map<string, RowNames | null>();
  readonly #byName = new Map<string, Column>();

  constructor(
    readonly database: DatabaseBlock,
    readonly findDatabase: FindDatabase,
    readonly context: ToolContext,
  ) {
    for (const column of database.columns.toReversed()) this.#byName.set(nameKey(column.name), column);
  }

  read(values: unknown): Row {
    if (!isPlainObject(values))
      throw new McpToolError("Each row must be an object of property names to values.");
    const { userId, now } = this.context.by;
    const cells = defaultRowCells(this.database);
    for (const [name, value] of Object.entries(values)) {
      const column = this.#columnNamed(name);
      if (isClosedToTools(column) || isBlankValue(value)) continue;
      const cell = column.type === "relation" ? this.#links(column, value) : this.#cell(column, value);
      if (cell !== undefined) cells[column.id] = cell;
    }
    const made = { createdAt: now, updatedAt: now, ...(userId !== undefined && { createdBy: userId }) };
    return { id: newToolId("row"), cells, ...made };
  }

  #columnNamed(name: string): Column {
    const column = this.#byName.get(nameKey(name));
    if (column) return column;
    const { title, columns } = this.database;
    const names = columns.map((known) => known.name).join(", ");
    throw new McpToolError(
      `"${title || "This database"}" has no property "${name}". Its properties: ${names}.`,
    );
  }

  #cell(column: Column, value: unknown): Row["cells"][string] {
    const cell = coerceCellValue(column, value, this.context.people);
    if (cell !== undefined) this.tags.note(column, cell);
    return cell;
  }

  #links(column: Column, value: unknown): string[] | undefined {
    const links = readLinks(column, value, this.#rowsOf(column)) ?? refuseValue(column, value);
    const title = this.findDatabase(column.relationDatabaseId ?? "")?.block.title || "the related database";
    this.unmatched.push(...links.unmatched.map((name) => `${name} (in ${title})`));
    this.notLinked.push(...links.surplus.map((name) => `${name} ("${column.name}" links to one row only)`));
    return links.ids.length > 0 ? links.ids : undefined;
  }

  #rowsOf({ relationDatabaseId: id = "" }: Column): RowNames | null {
    const known = this.#related.get(id);
    if (known !== undefined) return known;
    const entry = this.findDatabase(id);
    const related = entry ? new RowNames(entry.block) : null;
    this.#related.set(id, related);
    return related;
  }
}

/**
 * Adds rows to a database, each an object that maps names of properties to values. One bad row refuses them all. It
 * runs once, on the newest workspace: the ids that it answers are those of the rows.
 */
export function addRowsByName(
  workspace: Workspace,
  databaseId: string,
  rows: unknown,
  context: ToolContext,
): [Workspace, AddedRows] {
  if (!Array.isArray(rows) || rows.length === 0)
    throw new McpToolError("Give rows as a non-empty array of objects.");
  if (rows.length > maxRowsPerCall) throw new McpToolError(`At most ${maxRowsPerCall} rows per call.`);
  const index = indexDatabases(workspace.pages);
  // What needs the notes password does not exist for tools.
  const findDatabase: FindDatabase = (id) => (index.get(id)?.isLocked ? undefined : index.get(id));
  const entry = findDatabase(readId(databaseId));
  if (!entry) throw new NothingThere("No database with that id. fetch the page that shows it to see its id.");
  if (workspace.pages[entry.pageId]?.locked) throw new McpToolError(refusals.locked);

  const { id } = entry.block;
  const reader = new RowReader(entry.block, findDatabase, context);
  const made = rows.map((row) => reader.read(row));
  const builder = new WorkspaceBuilder(workspace, context);
  builder.edits.update(id, (database) => reader.tags.addTo(database));
  addRows(builder.edits, id, made, context.by);
  const { unmatched, notLinked } = reader;
  return [builder.commit()[0], { databaseId: id, rowIds: made.map((row) => row.id), unmatched, notLinked }];
}
