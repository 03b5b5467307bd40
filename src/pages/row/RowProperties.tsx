/*
 * Lists the properties of a row with their cells, and lets the user add properties or change their
 * settings. One piece of state, `openAt`, names the column and the part of its settings that is
 * open. The menu is drawn by the property itself and the panel here, and each can hand over to the
 * other by setting that state.
 */
import { useState } from "react";
import { createProperty, insertProperty } from "../../database/engine/properties/schemaChanges.ts";
import { AddPropertyMenu } from "../../database/properties/AddPropertyMenu.tsx";
import { PropertyPanel } from "../../database/properties/PropertyPanel.tsx";
import { partFor } from "../../database/table/useTableState.ts";
import type { ColumnType } from "../../model/records.ts";
import { useDatabaseActions } from "../../seams/workspaceContexts.ts";
import { propertiesOnPage } from "./propertiesOnPage.ts";
import { RowProperty } from "./RowProperty.tsx";
import type { RowPage } from "./useRowPage.ts";
import "./rowProperties.css";

/** The cells of a row below its title, and what can be done with its properties. */
export function RowProperties({ page }: { page: RowPage }) {
  const { database, row, isTemplate, isLocked, cells } = page;
  const isEditable = useDatabaseActions() !== null && !isLocked;
  // A single value for all properties, so opening one menu or panel closes the one before.
  const [openAt, setOpenAt] = useState<{ columnId: string; part: string } | null>(null);
  const close = () => setOpenAt(null);
  // Looked up by id on each drawing: a renamed column shows its new name, and a deleted one is not
  // found, so the panel goes away.
  const inPanel =
    openAt?.part === "panel" ? database.columns.find(({ id }) => id === openAt.columnId) : undefined;

  const add = (type: ColumnType, name?: string) => {
    // Made outside the update so its id is at hand for `setOpenAt`, while the insertion works on
    // the latest data.
    const column = createProperty(database, type, name);
    cells.change((latest) => insertProperty(latest, column));
    setOpenAt({ columnId: column.id, part: partFor(type) });
  };

  return (
    <div className="row-properties" data-not-content>
      {propertiesOnPage(database, row, isTemplate).map((column) => (
        <RowProperty
          key={column.id}
          page={page}
          column={column}
          result={cells.cellOf(row, column)}
          isEditable={isEditable}
          isOpen={openAt?.part === "menu" && openAt.columnId === column.id}
          onOpen={(isOpen) => setOpenAt(isOpen ? { columnId: column.id, part: "menu" } : null)}
          onOpenPanel={() => setOpenAt({ columnId: column.id, part: "panel" })}
        />
      ))}
      {isEditable && (
        <div className="row-property-new">
          <AddPropertyMenu onAdd={add} />
        </div>
      )}
      {inPanel && (
        <PropertyPanel
          view={cells}
          column={inPanel}
          canDelete
          onBack={() => setOpenAt({ columnId: inPanel.id, part: "menu" })}
          onClose={close}
        />
      )}
    </div>
  );
}
