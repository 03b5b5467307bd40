import type { ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import type { TickerPrecision } from "../../api/useTicker.ts";

/** The kinds that tell the time, or how far away one is. */
const byTheMinute: readonly ModuleKind[] = ["clock", "countdown", "agenda", "timeline"];

export const tickerPrecision = (kind: ModuleKind): TickerPrecision =>
  byTheMinute.includes(kind) ? "minute" : "day";
