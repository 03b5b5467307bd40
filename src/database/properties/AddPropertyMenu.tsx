import { Plus } from "lucide-react";
import type { ColumnType } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";

export interface AddPropertyMenuProps {
  /** Without a name the new property is called after its type. */
  onAdd(type: ColumnType, name?: string): void;
}

/** A button that becomes the name field of a new property, with the types to choose from below it. */
export function AddPropertyMenu({ onAdd }: AddPropertyMenuProps) {
  return (
    <Button variant="quiet" icon={Plus} data-tip="Add a property" onClick={() => onAdd("text")}>
      Add property
    </Button>
  );
}
