/*
 * Draws a button property as a button in a row and runs its actions when it is pressed. The
 * property is first turned into a button block, and the actions in that block decide whether the
 * button is disabled, rests or navigates. A press puts the whole run inside one asUndoStep call
 * and passes the ids of database and row, by which a step that edits the row finds it.
 */
import { onlyOpensAddress, restingButton } from "../../../model/buttons.ts";
import type { Column, Row } from "../../../model/records.ts";
import { useBlockPlace, useDatabaseEditing, useIsOnlyRead } from "../../../seams/workspaceContexts.ts";
import { useUndoSteps } from "../../views/useUndoSteps.ts";
import type { CellHost } from "../cellHost.ts";
import { buttonBlockOfProperty } from "./buttonOfProperty.ts";
import { runButtonActions } from "./runButtonActions.ts";

interface ButtonCellProps {
  view: Pick<CellHost, "block">;
  row: Row;
  column: Column;
}

/** The button that a property shows in each row. */
export function ButtonCell({ view, row, column }: ButtonCellProps) {
  const databases = useDatabaseEditing();
  const place = useBlockPlace();
  const asUndoStep = useUndoSteps();
  const button = buttonBlockOfProperty(column);
  const isEmpty = button.actions?.length === 0;
  const opensAddress = onlyOpensAddress(button);
  // Opening an address changes no data, so a button that does nothing else stays in use where
  // people may only read.
  const isResting = useIsOnlyRead() && !opensAddress;
  return (
    <button
      type="button"
      className="cell-press"
      disabled={isEmpty}
      aria-disabled={isResting || undefined}
      data-tip={isResting ? restingButton : isEmpty ? "Add actions in this property's menu" : undefined}
      data-navigates={opensAddress ? "" : undefined}
      onClick={() =>
        asUndoStep(() =>
          runButtonActions(
            { button, insertTemplate: () => {}, place, databases },
            { databaseId: view.block.id, rowId: row.id },
          ),
        )
      }
    >
      <span dir="auto">{button.label}</span>
    </button>
  );
}
