import {
  CalendarDays,
  ChartColumn,
  ChartLine,
  ChartPie,
  Hash,
  LayoutDashboard,
  LayoutGrid,
  List,
  type LucideIcon,
  SquareKanban,
  Table2,
} from "lucide-react";
import { localize } from "../../../i18n/localize.ts";
import type { TilePreview } from "../../tools/preview/pagePreview.ts";

const tileIcons: Readonly<Record<string, LucideIcon>> = {
  bar: ChartColumn,
  line: ChartLine,
  donut: ChartPie,
  number: Hash,
  board: SquareKanban,
  list: List,
  gallery: LayoutGrid,
  calendar: CalendarDays,
  module: LayoutDashboard,
};

/** A tile of a dashboard, at its place in the row. */
export function PreviewTile({ tile: { name, kind, state } }: { tile: TilePreview }) {
  const Icon = (Object.hasOwn(tileIcons, kind) && tileIcons[kind]) || Table2;
  const told = { same: name, new: localize("{0} (new)", name), changed: localize("{0} (changed)", name) }[
    state
  ];
  return (
    <li translate="no" data-state={state} data-tip={told} aria-label={told}>
      <Icon size={13} aria-hidden="true" />
      <span dir="auto">{name}</span>
    </li>
  );
}
