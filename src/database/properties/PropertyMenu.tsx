import { type RefObject, useEffect } from "react";
import type { Column } from "../../model/records.ts";
import { returnFocus } from "../../ui/focus.ts";
import { isByFinger } from "../../ui/isByFinger.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import type { DatabaseView } from "../views/databaseView.ts";
import { PropertyEditor } from "./PropertyEditor.tsx";

export interface PropertyMenuProps {
  view: DatabaseView;
  column: Column;
  /** The heading that it hangs from. */
  anchorRef: RefObject<HTMLElement | null>;
  /** Opens the side panel of a relation or button property (`PropertyPanel`). */
  onOpenPanel(): void;
  /** A filter for the property was made: its menu is to open. */
  onShowFilters(): void;
  onClose(): void;
}

/** The menu of a property in a table. It carries out by itself whatever is chosen in it. */
export function PropertyMenu({ view, column, anchorRef, onShowFilters, ...rest }: PropertyMenuProps) {
  useEffect(() => {
    const before = anchorRef.current?.closest("th")?.previousElementSibling?.querySelector("button");
    // A property that is hidden or deleted takes its heading along: the keyboard goes on from the one before.
    return () => void setTimeout(() => returnFocus(before ?? null));
  }, [anchorRef]);
  return (
    <FloatingMenu
      anchorRef={anchorRef}
      className="property-menu"
      role="dialog"
      label="Edit property"
      takesFocus={!isByFinger()}
      onClose={rest.onClose}
    >
      <PropertyEditor {...rest} view={view} column={column} table={{ view, onShowFilters }} />
    </FloatingMenu>
  );
}
