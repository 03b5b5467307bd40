import { memo, useRef } from "react";
import { CellEditor } from "../../database/cells/CellEditor.tsx";
import { propertyTypeIcon } from "../../database/cells/propertyTypeIcon.ts";
import type { CellResult } from "../../database/engine/cellResult.ts";
import { PropertyEditor } from "../../database/properties/PropertyEditor.tsx";
import type { Column } from "../../model/records.ts";
import { isByFinger } from "../../ui/isByFinger.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { hasToken, TemplateToken } from "./TemplateToken.tsx";
import type { RowPage } from "./useRowPage.ts";

interface RowPropertyProps {
  page: RowPage;
  column: Column;
  /** What the cell shows, should it be computed. */
  result: CellResult;
  /** The property itself can be changed, not only the cell. */
  isEditable: boolean;
  isOpen: boolean;
  onOpen(isOpen: boolean): void;
  onOpenPanel(): void;
}

function Property({ page, column, isEditable, isOpen, onOpen, onOpenPanel }: RowPropertyProps) {
  const name = useRef<HTMLButtonElement>(null);
  const Icon = propertyTypeIcon(column.type);
  const close = () => onOpen(false);
  return (
    <div className="row-property" data-live-col={column.id}>
      <button
        ref={name}
        type="button"
        className="row-property-name"
        data-tip="Edit property"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={!isEditable}
        onClick={() => onOpen(!isOpen)}
      >
        <Icon size={16} aria-hidden="true" />
        <span dir="auto">{column.name}</span>
      </button>
      <div className="row-property-value">
        {page.isTemplate && hasToken(column) ? (
          <TemplateToken page={page} column={column} />
        ) : (
          <CellEditor view={page.cells} row={page.row} column={column} />
        )}
      </div>
      {isOpen && isEditable && (
        <FloatingMenu
          anchorRef={name}
          className="property-menu"
          role="dialog"
          label="Edit property"
          takesFocus={!isByFinger()}
          onClose={close}
        >
          <PropertyEditor view={page.cells} column={column} onOpenPanel={onOpenPanel} onClose={close} />
        </FloatingMenu>
      )}
    </div>
  );
}

/** Whatever a cell does when it is pressed works on the newest rows, also on a drawing from before. */
function isSameProperty(before: RowPropertyProps, after: RowPropertyProps): boolean {
  const [old, next] = [before.page, after.page];
  return (
    before.column === after.column &&
    before.isEditable === after.isEditable &&
    before.isOpen === after.isOpen &&
    old.isLocked === next.isLocked &&
    old.row.cells === next.row.cells &&
    old.database.columns === next.database.columns &&
    old.cells.databases === next.cells.databases &&
    before.result === after.result
  );
}

/**
 * One property of a row: its name, which leads to its settings, and the cell. Writing on the page of the row
 * draws none of them.
 */
export const RowProperty = memo(Property, isSameProperty);
