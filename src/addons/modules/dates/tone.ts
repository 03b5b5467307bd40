/*
 * Turns a tone into a class name and, for warnings, a colour attribute; no tone gives an empty
 * class name.
 */
import type { urgencyTone } from "../../../database/engine/modules/dates/dueText.ts";

export type Tone = ReturnType<typeof urgencyTone>;

/** Warnings are orange, as options are. */
export const toneOf = (tone: Tone): { className: string; "data-color"?: "orange" } =>
  tone === "warn"
    ? { className: "tile-warn", "data-color": "orange" }
    : { className: tone === "urgent" ? "tile-urgent" : "" };
