import type { CellValue, Column, Row } from "../../model/records.ts";
import { findRow } from "../engine/rows/findRow.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { followPointer } from "./followPointer.ts";
import { idsBetween } from "./idsBetween.ts";
import { lineAt, rowIdOf } from "./tableCells.ts";
import { takeHold } from "./takeHold.ts";

/**
 * What the fill handle writes between the cell that it was dragged from and the row where it was let go:
 * copies of the value, or numbers that count on from it.
 */
export function filledValues(
  drawnIds: readonly string[],
  source: string,
  target: string,
  value: CellValue,
  isCounting: boolean,
): Map<string, CellValue> {
  const start = drawnIds.indexOf(source);
  const values = new Map<string, CellValue>();
  for (const id of idsBetween(drawnIds, source, target)) {
    if (id === source) continue;
    const counted = isCounting && typeof value === "number" ? value + drawnIds.indexOf(id) - start : value;
    values.set(id, Array.isArray(counted) ? [...counted] : counted);
  }
  return values;
}

interface FillDrag {
  view: DatabaseView;
  drawnIds: readonly string[];
  row: Row;
  column: Column;
  /** Told which row the pointer is at; null when the drag is over. */
  onTarget(rowId: string | null): void;
}

/** Follows the fill handle from its press to its release. */
export function startFillDrag(
  event: Pick<PointerEvent, "preventDefault" | "stopPropagation" | "button" | "pointerType"> & {
    currentTarget: Element;
  },
  { view, drawnIds, row, column, onTarget }: FillDrag,
): void {
  const table = event.currentTarget.closest("table");
  if (event.button !== 0 || !table) return;
  event.preventDefault();
  event.stopPropagation();
  let target = row.id;

  takeHold(event, () =>
    followPointer(table, {
      onMove(x, y) {
        const line = lineAt(table, x, y);
        if (line && rowIdOf(line) !== target) {
          target = rowIdOf(line);
          onTarget(target);
        }
        return true;
      },
      onEnd: () => onTarget(null),
      onRelease({ ctrlKey, metaKey }) {
        let value = "" as CellValue;
        // The press itself may have stored what was written in the cell.
        view.change((latest) => {
          value = findRow(latest, row.id)?.cells[column.id] ?? "";
          return latest;
        });
        view.setCells(column.id, filledValues(drawnIds, row.id, target, value, !ctrlKey && !metaKey));
      },
    }),
  );
}
