import type { Column } from "../../model/records.ts";
import { Tag } from "../../ui/Tag.tsx";
import { optionColor } from "../engine/properties/tagOptions.ts";

/** One option of a property in its colour; how far something has come is told by a dot, too. */
export function TagChip({ name, column }: { name: string; column: Column }) {
  return (
    <Tag color={optionColor(column, name)} hasDot={column.type === "status"}>
      {name}
    </Tag>
  );
}
