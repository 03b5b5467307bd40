import type { ComponentType } from "react";
import type { ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import { AgendaTile } from "../dates/AgendaTile.tsx";
import { CountdownTile } from "../dates/CountdownTile.tsx";
import { TimelineTile } from "../dates/TimelineTile.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import { BreakdownTile } from "./BreakdownTile.tsx";
import { ClockTile } from "./ClockTile.tsx";
import { HabitsTile } from "./HabitsTile.tsx";
import { LauncherTile } from "./LauncherTile.tsx";
import { NumberTile } from "./NumberTile.tsx";
import { ProgressTile } from "./ProgressTile.tsx";
import { SpotlightTile } from "./SpotlightTile.tsx";

/** Draws each kind. What stands around it has the class "tile", whose width decides what is shown. */
export const moduleRenderers: Readonly<Record<ModuleKind, ComponentType<ModuleTileProps>>> = {
  countdown: CountdownTile,
  number: NumberTile,
  progress: ProgressTile,
  agenda: AgendaTile,
  clock: ClockTile,
  timeline: TimelineTile,
  habits: HabitsTile,
  breakdown: BreakdownTile,
  spotlight: SpotlightTile,
  launcher: LauncherTile,
};
