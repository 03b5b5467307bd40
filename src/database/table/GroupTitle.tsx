import { ChevronDown, ChevronRight, Plus } from "lucide-react";
import type { Column } from "../../model/records.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { isTagType } from "../engine/properties/propertyTypes.ts";
import { optionColor } from "../engine/properties/tagOptions.ts";
import { hasOwnName, noGroupKey } from "../engine/rows/grouping.ts";

interface GroupTitleProps {
  column: Column;
  groupKey: string;
  label: string;
  count: number;
  isCollapsed: boolean;
  /** Of the whole table, the controls of its rows included. */
  columnCount: number;
  onToggle(): void;
  onAdd(): void;
}

/** The line over the rows of a group. */
export function GroupTitle({
  column,
  groupKey,
  label,
  count,
  isCollapsed,
  columnCount,
  onToggle,
  onAdd,
}: GroupTitleProps) {
  return (
    <tr className="group-line">
      <th scope="rowgroup" colSpan={columnCount}>
        <div className="group-title">
          <IconButton
            icon={isCollapsed ? ChevronRight : ChevronDown}
            size={15}
            label={isCollapsed ? `Show ${label}` : `Hide ${label}`}
            data-tip={isCollapsed ? "Show this group" : "Hide this group"}
            className={isCollapsed ? "points-on" : undefined}
            aria-expanded={!isCollapsed}
            onClick={onToggle}
          />
          {isTagType(column.type) && (
            <span
              className="color-dot"
              aria-hidden="true"
              data-color={groupKey === noGroupKey ? "gray" : optionColor(column, groupKey)}
            />
          )}
          <strong dir={hasOwnName(column, groupKey, label) ? "auto" : undefined}>{label}</strong>
          <span className="group-count">{count}</span>
          <IconButton
            icon={Plus}
            size={15}
            label="Add a page to this group"
            data-tip="Add a page"
            onClick={onAdd}
          />
        </div>
      </th>
    </tr>
  );
}
