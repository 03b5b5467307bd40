import {
  CalendarDays,
  ChartColumn,
  LayoutGrid,
  List,
  type LucideIcon,
  SquareKanban,
  Table2,
} from "lucide-react";
import type { DatabaseLayout } from "../../model/records.ts";

/** The layouts in the order in which people choose among them. */
export const layoutKinds: readonly { view: DatabaseLayout; label: string; icon: LucideIcon }[] = [
  { view: "table", label: "Table", icon: Table2 },
  { view: "board", label: "Board", icon: SquareKanban },
  { view: "list", label: "List", icon: List },
  { view: "gallery", label: "Gallery", icon: LayoutGrid },
  { view: "calendar", label: "Calendar", icon: CalendarDays },
  { view: "chart", label: "Chart", icon: ChartColumn },
];

/** The icon of a layout; what no other layout claims is a table. */
export const layoutIcon = (view: DatabaseLayout): LucideIcon =>
  layoutKinds.find((kind) => kind.view === view)?.icon ?? Table2;
