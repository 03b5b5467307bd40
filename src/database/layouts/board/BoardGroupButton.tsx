import { useRef, useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../../ui/menu/MenuItem.tsx";
import { propertyTypeIcon } from "../../cells/propertyTypeIcon.ts";
import { isTagType } from "../../engine/properties/propertyTypes.ts";
import type { LayoutProps } from "../../views/databaseView.ts";
import { boardProperty } from "./boardDrop.ts";

/** Chooses the property whose values are the columns of the board. */
export function BoardGroupButton({ view: { block, change } }: LayoutProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const current = boardProperty(block);
  if (!current) return null;
  return (
    <>
      <Button
        ref={button}
        variant="quiet"
        className="board-group"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        Group: <span dir="auto">{current.name}</span>
      </Button>
      {isOpen && (
        <FloatingMenu anchorRef={button} label="Group by" onClose={() => setOpen(false)}>
          <p className="menu-caption">Group by</p>
          {block.columns
            .filter(({ type }) => isTagType(type))
            .map((column) => (
              <MenuItem
                key={column.id}
                icon={propertyTypeIcon(column.type)}
                label={column.name || "Untitled"}
                hasOwnLabel={column.name !== ""}
                checked={column === current}
                onSelect={() => {
                  change((latest) => ({ ...latest, boardColumnId: column.id }));
                  setOpen(false);
                }}
              />
            ))}
        </FloatingMenu>
      )}
    </>
  );
}
