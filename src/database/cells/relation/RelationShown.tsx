/*
 * Draws the extra properties that a relation asks for beside the title of one related row. The ids
 * come from the relation's own column, but the properties are looked up and computed in the
 * related database, turned into text and drawn as one span each.
 */
import { isDate } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { getPeople } from "../../../model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { useDatabaseIndex } from "../../../seams/workspaceContexts.ts";
import { dateTimeLabel } from "../../engine/cells/dateTimeLabel.ts";
import { formatColumnNumber } from "../../engine/cells/numberFormat.ts";
import { tryComputeCell } from "../../engine/computing/databaseCells.ts";
import "./relation.css";

interface RelationShownProps {
  /** The relation, whose settings name what shows. */
  column: Column;
  /** The related database, and one of its rows. */
  target: DatabaseBlock;
  row: Row;
}

/** What a relation shows of a related row beside its title. */
export function RelationShown({ column, target, row }: RelationShownProps) {
  const databases = useDatabaseIndex();
  const items = (column.relationShown ?? []).flatMap((id) => {
    // An id that no column of the related database has any more is skipped, and the others keep
    // the order of the setting.
    const property = target.columns.find((candidate) => candidate.id === id);
    if (!property) return [];
    const { value } = tryComputeCell(target, row, property, databases, getPeople());
    // A ticked box shows the name of its property, as "true" alone would not say what is true. An
    // unticked one becomes an empty text and is dropped below, like other values without text.
    const text =
      value === true
        ? property.name
        : isDate(value)
          ? dateTimeLabel(value)
          : typeof value === "number"
            ? formatColumnNumber(value, property.number)
            : value === false
              ? ""
              : valueToText(value);
    return text ? [{ id, name: property.name, text }] : [];
  });
  if (items.length === 0) return null;
  return (
    <span className="relation-shown" translate="no">
      {items.map(({ id, name, text }) => (
        <span key={id} dir="auto" data-tip={name}>
          {text}
        </span>
      ))}
    </span>
  );
}
