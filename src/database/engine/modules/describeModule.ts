/*
 * Puts the content of a dashboard tile into a single line of plain text. The stored data is read
 * into a configuration, resolved against the notes as somebody without the password sees them, and
 * the answer is worded either as a problem or by the shape of its result. Nothing is kept between
 * calls.
 */
import type { Person } from "../../../model/people.ts";
import type { AddonBlock, Workspace } from "../../../model/records.ts";
import { visibleWorkspace } from "../../../model/visibleWorkspace.ts";
import type { DueItem, ModuleProblem, ModuleResult } from "./moduleResult.ts";
import { readModuleConfig } from "./readModuleConfig.ts";
import { resolveModule } from "./resolveModule.ts";

/* Tiles in words, for whoever reads a page without seeing it. */

const mostItems = 5;

/**
 * Zero is dealt with first, so the sign alone decides the rest: 1 gives "in 1 day", -3 gives "3
 * days overdue".
 */
export function daysText(days: number): string {
  if (days === 0) return "today";
  const count = Math.abs(days);
  const unit = count === 1 ? "day" : "days";
  return days > 0 ? `in ${count} ${unit}` : `${count} ${unit} overdue`;
}

/**
 * There is no default case: under strict null checks, a new kind of problem without words here
 * fails to compile.
 */
function problemText(problem: ModuleProblem): string {
  switch (problem.kind) {
    case "missing-role":
      return `not working: no fitting ${problem.role} property`;
    case "missing-source":
      return "not working: its database is gone";
    case "missing-target":
      return "not working: no target is set";
    case "needs-record":
      return "only works inside a row's page";
    case "unconnected":
      return "not connected to a database";
  }
}

function listText(items: readonly DueItem[]): string {
  if (items.length === 0) return "nothing";
  const named = items.slice(0, mostItems).map(({ name, days }) => `${name} (${daysText(days)})`);
  // The number counts all items, though at most five are named; the ellipsis stands for the
  // others.
  return `${items.length}: ${named.join(", ")}${items.length > mostItems ? "…" : ""}`;
}

function resultText(result: ModuleResult): string {
  switch (result.shape) {
    case "item":
      return result.item ? `${result.item.name}, ${daysText(result.item.days)}` : "nothing upcoming";
    case "list":
      return listText(result.items);
    case "number": {
      if (result.value === null) return "no value";
      const { value, previous } = result;
      // A previous value of 0 is still told; only null or a missing one leaves the comparison out.
      return typeof previous === "number" ? `${value} (previous period ${previous})` : String(value);
    }
    case "ratio":
      return `${result.done} of ${result.total}`;
    case "days": {
      const { done, streak, best, weeks } = result;
      return `streak ${streak}, best ${best}, ${done.length} days kept in ${weeks} weeks`;
    }
    case "groups":
      // Without groups the joined text is empty, which is falsy, so the fallback words are used.
      return result.groups.map(({ label, value }) => `${label} ${value}`).join(", ") || "nothing to split";
    case "record":
      return result.record?.name ?? "no row";
    case "pages":
      return `${result.pages.length} pages`;
    case "none":
      return "";
  }
}

/** What a tile shows, in one line. It says nothing of what needs the notes password, and knows nobody as "me". */
export function describeModule(
  { data }: Pick<AddonBlock, "data">,
  workspace: Workspace,
  now = new Date(),
  people: readonly Person[] = [],
): string {
  const config = readModuleConfig(data);
  if (!config) return "not set up";
  const notes = { workspace: visibleWorkspace(workspace, false), people, meId: "", notesUnlocked: false };
  const { result, problem } = resolveModule(config, notes, now);
  // The problem goes first: its result may be null, and "nothing" would hide the reason.
  if (problem) return problemText(problem);
  return result ? resultText(result) : "nothing";
}
