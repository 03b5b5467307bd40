import { isDate } from "../../../../formula/formulaValue.ts";
import { idList } from "../../../../model/databaseIndex.ts";
import type { Column, FilterRule, Row } from "../../../../model/records.ts";
import type { DatabaseCells } from "../../computing/databaseCells.ts";
import { filterOperators } from "../../views/filterOperators.ts";
import { filterTest } from "../../views/matchFilter.ts";
import { dayAfter, isWithin, periodRange, type Span } from "../dates/calendarDays.ts";
import { isPersonal } from "../sources/filterValues.ts";

/** A filter with everything read that is the same for all rows. */
export interface ModuleFilterTest {
  column: Column;
  passes(row: Row): boolean;
}

/** The days that a relative value means now. */
export function relativeDateRange(value: string, now: Date): Span {
  if (value === "@this-week") return periodRange(now, "week", 0);
  if (value === "@this-month") return periodRange(now, "month", 0);
  return { start: dayAfter(now, 0), end: dayAfter(now, 1) };
}

/** The ids of the people whom a cell names. */
function personIds({ id, type }: Column, row: Row): readonly string[] {
  if (type === "person") return idList(row.cells[id]);
  const person = type === "created_by" ? row.createdBy : (row.updatedBy ?? row.createdBy);
  return person ? [person] : [];
}

const operatorsAlone = new Set(
  Object.values(filterOperators)
    .flat()
    .flatMap(({ op, needsValue }) => (needsValue ? [] : [op])),
);

/** Undefined for a rule whose property is gone: as in the database itself, it goes with it. */
export function moduleFilterTest(
  rule: FilterRule,
  cells: DatabaseCells,
  now: Date,
  meId: string,
): ModuleFilterTest | undefined {
  const column = cells.block.columns.find(({ id }) => id === rule.columnId);
  return column && { column, passes: testOf(rule, column, { cells, now, meId }) };
}

interface Surroundings {
  cells: DatabaseCells;
  now: Date;
  meId: string;
}

function testOf(
  rule: FilterRule,
  column: Column,
  { cells, now, meId }: Surroundings,
): ModuleFilterTest["passes"] {
  const { operator, value } = rule;
  // "Is empty" keeps the value that was chosen before, and does not mean it.
  if (!operatorsAlone.has(operator)) {
    if (value === "@me" && isPersonal(column)) {
      const excludes = operator === "not_contains" || operator === "is_not";
      return (row) => (meId !== "" && personIds(column, row).includes(meId)) !== excludes;
    }
    if (value === "@today" || value === "@this-week" || value === "@this-month") {
      const range = relativeDateRange(value, now);
      return (row) => {
        const date = cells.valueOf(row, column);
        if (!isDate(date)) return operator === "is_not";
        if (operator === "before") return date < range.start;
        if (operator === "after") return date >= range.end;
        return isWithin(date, range) !== (operator === "is_not");
      };
    }
  }
  const passes = filterTest(rule);
  return (row) => passes(cells.valueOf(row, column));
}
