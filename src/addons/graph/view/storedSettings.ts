import { useState } from "react";
import { defaultGraphFilters, type GraphFilters } from "../../../model/graph/linkGraph.ts";
import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import { prefersReducedMotion } from "../../../ui/motion.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import type { GraphSettings } from "../graphTypes.ts";

/** How the graph is looked at. */
export interface GraphViewState {
  /** All pages, or those around one. */
  mode: "global" | "local";
  /** How many steps out from that one. */
  depth: number;
  /** Whether the panel with the settings is open. */
  panel: boolean;
}

interface Stored {
  settings: GraphSettings;
  filters: GraphFilters;
  view: GraphViewState;
}

export const defaultGraphSettings: Omit<GraphSettings, "motion"> = {
  center: 0.35,
  repel: 0.55,
  linkStrength: 0.6,
  linkDistance: 0.5,
  cluster: 0.4,
  nodeSize: 0.5,
  linkWidth: 0.5,
  labelZoom: 0.5,
  arrows: true,
};

export const greatestDepth = 5;

const defaults: { [Key in keyof Stored]: () => Stored[Key] } = {
  // Only until somebody chooses in the graph itself.
  settings: () => ({ ...defaultGraphSettings, motion: !prefersReducedMotion() }),
  filters: () => defaultGraphFilters,
  view: () => ({ mode: "global", depth: 2, panel: false }),
};

function fits(key: string, value: unknown, usual: unknown): boolean {
  if (typeof value !== typeof usual) return false;
  if (key === "mode") return value === "global" || value === "local";
  if (key === "depth") return Number.isInteger(value) && Number(value) >= 1 && Number(value) <= greatestDepth;
  return typeof value !== "number" || (value >= 0 && value <= 1);
}

/** What is stored, as far as it makes sense, and the defaults for all else. */
export function readStored<Key extends keyof Stored>(
  { storage }: Pick<AddonContext, "storage">,
  name: Key,
): Stored[Key] {
  const usual = defaults[name]();
  const stored = storage.get(name);
  if (!isPlainObject(stored)) return usual;
  const sound = Object.entries(usual).map(([key, value]) => [
    key,
    fits(key, stored[key], value) ? stored[key] : value,
  ]);
  return Object.fromEntries(sound) as Stored[Key];
}

export interface Setting<Value> {
  value: Value;
  /** Changes it on the screen alone, as while a slider is moved. */
  show(change: Partial<Value>): void;
  /** Changes it for good. */
  keep(change: Partial<Value>): void;
}

/** Something that people set in the graph, read once. Only what they chose is stored. */
export function useStored<Key extends keyof Stored>(context: AddonContext, name: Key): Setting<Stored[Key]> {
  const [value, setValue] = useState(() => readStored(context, name));
  const show = (change: Partial<Stored[Key]>) => setValue((now) => ({ ...now, ...change }));
  return {
    value,
    show,
    keep(change) {
      show(change);
      const stored = context.storage.get(name);
      context.storage.set(name, { ...(isPlainObject(stored) && stored), ...change });
    },
  };
}
