import { useRef } from "react";
import { CellEditor } from "../../database/cells/CellEditor.tsx";
import { isByFinger } from "../../database/cells/picker/isByFinger.ts";
import { propertyTypeIcon } from "../../database/cells/propertyTypeIcon.ts";
import { PropertyEditor } from "../../database/properties/PropertyEditor.tsx";
import type { Column } from "../../model/records.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { hasToken, TemplateToken } from "./TemplateToken.tsx";
import type { RowPage } from "./useRowPage.ts";

interface RowPropertyProps {
  page: RowPage;
  column: Column;
  /** The property itself can be changed, not only the cell. */
  isEditable: boolean;
  isOpen: boolean;
  onOpen(isOpen: boolean): void;
  onOpenPanel(): void;
}

/** One property of a row: its name, which leads to its settings, and the cell. */
export function RowProperty({ page, column, isEditable, isOpen, onOpen, onOpenPanel }: RowPropertyProps) {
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
