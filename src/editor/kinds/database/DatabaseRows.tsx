import { dateValueLabel, parseDateValue } from "../../../model/dateValues.ts";
import { cellText } from "../../../model/fileCells.ts";
import { personName } from "../../../model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { Tag } from "../../../ui/Tag.tsx";
import "./databaseRows.css";

/** Properties whose cells hold what can be read without the rest of the workspace. */
const readableTypes: readonly Column["type"][] = [
  "text",
  "number",
  "select",
  "multiselect",
  "status",
  "date",
  "person",
  "files",
  "checkbox",
  "url",
  "phone",
  "email",
  "place",
];

function Cell({ column, row }: { column: Column; row: Row }) {
  const value = row.cells[column.id];
  if (value === undefined || value === null || value === "" || value === false) return null;
  switch (column.type) {
    case "select":
    case "status":
    case "multiselect":
      return (Array.isArray(value) ? value : [String(value)]).map((option) => (
        <Tag key={option} color={column.optionColors?.[option]} hasDot={column.type === "status"}>
          {option}
        </Tag>
      ));
    case "date": {
      const date = parseDateValue(String(value));
      return date && <span translate="no">{dateValueLabel(date)}</span>;
    }
    case "checkbox":
      return "✓";
    case "person":
      return <span dir="auto">{(Array.isArray(value) ? value : []).map(personName).join(", ")}</span>;
    default:
      return <span dir="auto">{cellText(column.type, value)}</span>;
  }
}

/** A database as a plain table to read: its title, and its rows in their order. */
export function DatabaseRows({ block }: BlockKindProps<DatabaseBlock>) {
  const columns = block.columns.filter(
    (column, index) => index === 0 || (readableTypes.includes(column.type) && !column.hidden),
  );
  return (
    <section className="database-rows">
      <h3 dir="auto" data-empty-title={block.title ? undefined : true}>
        {block.title || "Untitled database"}
      </h3>
      <div className="database-rows-scroll">
        <table>
          <thead>
            <tr>
              {columns.map((column) => (
                <th key={column.id} dir="auto">
                  {column.name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {block.rows.map((row) => (
              <tr key={row.id}>
                {columns.map((column) => (
                  <td key={column.id}>
                    <Cell column={column} row={row} />
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </section>
  );
}
