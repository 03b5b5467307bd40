import { localize } from "../../i18n/localize.ts";
import { dateValueLabel, parseDateValue } from "../dateValues.ts";
import { cellText } from "../fileCells.ts";
import { newId } from "../ids.ts";
import { mapShared } from "../mapShared.ts";
import { currentUserId, getPeople } from "../people.ts";
import type { Block, CellValue, Column, DatabaseBlock, Row, ViewBlock } from "../records.ts";
import { createSampleTracker } from "../starter/sampleTracker.ts";
import {
  type BlockKind,
  changeMedia,
  handsOverColors,
  mapChildMedia,
  withFields,
  withoutText,
} from "./blockKind.ts";
import { cellFormOf } from "./propertyKinds.ts";
import { comments, object, optional, optionalList, record, records, text } from "./shapes.ts";

/** The names of the people whom a cell names by their ids; nobody can read an id. */
function peopleText(value: CellValue): string {
  const ids = Array.isArray(value) ? value : String(value).split(",");
  const names = ids.map((id) => getPeople().find((person) => person.id === id.trim())?.name ?? "");
  return names.filter(Boolean).join(", ");
}

function readableCell({ type }: Column, value: CellValue | undefined): string {
  if (value === undefined || value === null || value === "" || value === false) return "";
  if (type === "person") return peopleText(value);
  const date = cellFormOf(type) === "date" ? parseDateValue(String(value)) : null;
  if (date) return dateValueLabel(date, false);
  // It holds ids of rows. Who knows their databases reads their titles, see `withLinkedTitles`.
  return type === "relation" ? "" : cellText(type, value);
}

const filledCells = (columns: readonly Column[], row: Row): string[] =>
  columns.map((column) => readableCell(column, row.cells[column.id])).filter((cell) => cell !== "");

const readableRowBlocks = (row: Row) => (row.passwordLocked ? [] : (row.blocks ?? []));

const renewRow = (row: Row, renewAll: (blocks: readonly Block[]) => Block[]): Row => ({
  ...row,
  id: newId("row"),
  ...(row.blocks && { blocks: renewAll(row.blocks) }),
});

/** The rows to try things on are the first that somebody adds. */
function createOwnTracker(now = Date.now()): DatabaseBlock {
  const database = createSampleTracker(localize("Untitled database"));
  const createdBy = currentUserId();
  const made = { createdAt: now, updatedAt: now, ...(createdBy !== undefined && { createdBy }) };
  return { ...database, rows: database.rows.map((row) => ({ ...row, ...made })) };
}

export const databaseKind: BlockKind<DatabaseBlock> = {
  make: () => createOwnTracker(),
  holdsText: false,
  isVerbatim: false,
  nests: false,
  lists: { field: "rows", inPlace: false },
  handsOver: handsOverColors,
  staysOutOf: ["columns", "children"],
  shape: (blocks) => {
    const look = { icon: optional(text), cover: optional(text) };
    const row = { id: text, cells: object, blocks: optionalList(blocks), comments, ...look };
    return {
      title: text,
      view: text,
      columns: records({ id: text, name: text, type: text }),
      rows: records(row),
      templates: optionalList(records(row)),
      views: optionalList(records({ id: text, view: text })),
    };
  },
  // The properties keep their ids, so that cells stay valid.
  renew: (copy, renewAll) => {
    const { defaultTemplateId, ...rest } = copy;
    const rows = copy.rows.map((row) => renewRow(row, renewAll));
    if (!copy.templates) return { ...copy, rows };
    const templates = copy.templates.map((row) => renewRow(row, renewAll));
    const index = copy.templates.findIndex((template) => template.id === defaultTemplateId);
    const newDefault = templates[index]?.id;
    return { ...rest, rows, templates, ...(newDefault && { defaultTemplateId: newDefault }) };
  },
  structure: (block, keyOf) => {
    const sort = block.sort ? `${block.sort.columnId}:${block.sort.direction}` : "";
    const columns = block.columns.map((column) => `${column.id}:${column.type}`).join(",");
    const rows = block.rows.map((row) => `${row.id}<${row.blocks ? keyOf(row.blocks) : ""}>`).join(",");
    return `${block.view}/${block.boardColumnId ?? ""}/${block.groupColumnId ?? ""}/${sort}/${columns};${rows}`;
  },
  mapMedia: (block, change, inner) => {
    const mapRow = (row: Row) => {
      // Most of thousands have neither: nothing may be made for them.
      if (!row.blocks && !row.icon && !row.cover) return row;
      return withFields(row, {
        blocks: row.blocks && inner(row.blocks),
        icon: changeMedia(row.icon, change),
        cover: changeMedia(row.cover, change),
      });
    };
    return withFields(block, {
      rows: mapShared(block.rows, mapRow),
      templates: block.templates && mapShared(block.templates, mapRow),
    });
  },
  lines: (block, inner) => [
    block.title,
    ...block.rows.flatMap((row) => [
      filledCells(block.columns, row).join(" · "),
      ...inner(readableRowBlocks(row)),
    ]),
  ],
  searchParts: (block) => [
    { texts: [block.title] },
    ...block.rows.map((row) => ({ texts: filledCells(block.columns, row), blocks: readableRowBlocks(row) })),
  ],
};

/** Shows the rows of a database that stands elsewhere: it has nothing to tell by itself. */
export const viewKind: BlockKind<ViewBlock> = {
  ...withoutText,
  make: () => ({
    id: newId("view"),
    type: "view",
    databaseId: "",
    layout: { id: newId("view"), name: "", view: "table" },
  }),
  shape: () => ({ databaseId: text, layout: record({ id: text, view: text }) }),
  mapMedia: mapChildMedia,
  lines: () => [],
  searchParts: () => [],
};
