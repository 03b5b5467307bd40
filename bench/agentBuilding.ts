/*
 * Runs the agent's workspace tools on large fixture notes and reports the slowest of five rounds.
 * One benchmark builds four linked databases, checks and previews them, then brings that same
 * result into notes that have changed since. The other adds rows to an existing table after giving
 * it a relation. Each round starts from the same notes, so no round works on what an earlier one
 * added.
 */
import { runWorkspaceTool } from "../src/ai/tools/agentTools.ts";
import { bringIntoNewest } from "../src/ai/tools/bringIntoNewest.ts";
import { previewChanges } from "../src/ai/tools/preview/previewChanges.ts";
import type { ToolArguments, ToolContext, ToolOutcome } from "../src/ai/tools/tool.ts";
import { findRefusal } from "../src/model/changeGate.ts";
import { indexDatabases } from "../src/model/databaseIndex.ts";
import { changePageBlocks } from "../src/model/operations/changePages.ts";
import type { Workspace } from "../src/model/records.ts";
import { paragraph, workspace } from "../src/model/workspaceFixture.ts";
import { atMost, type Measurement } from "./measurement.ts";
import { largeWorkspace, measure } from "./store.ts";
import { rowCount, trackerPages } from "./trackerPages.ts";

const context: ToolContext = { people: [], by: { userId: "agent", now: Date.now() } };
const rounds = 5;

/** Four databases of 50 rows, each linked to the one before in both directions, which sums and counts it. */
function trackerPlan(): ToolArguments {
  // The first key has none before it (keys[-1] is undefined), so database a gets neither relation,
  // rollup nor formula, and its rows no Of. The chain is a, then b on a, c on b and d on c.
  const databases = ["a", "b", "c", "d"].map((key, place, keys) => {
    const before = keys[place - 1];
    // Sum goes through Of, and Share reads Sum. The max keeps Share from dividing by 0: row 0
    // links only to row 0 before it, whose Hours are 0, so it computes 0 / 1.
    const linked = [
      { name: "Of", type: "relation", relation: { database: before, reverseName: "Parts" } },
      { name: "Sum", type: "rollup", rollup: { relation: "Of", property: "Hours", function: "sum" } },
      { name: "Share", type: "formula", formula: 'prop("Hours") / max(prop("Sum"), 1)' },
    ];
    const properties = [
      { name: "Name", type: "text" },
      { name: "Stage", type: "status" },
      { name: "Hours", type: "number" },
      { name: "Due", type: "date" },
      ...(before ? linked : []),
    ];
    // Row 10 of b links to a 10 and a 20, as 10 * 7 % 50 = 20. Its Sum is 30 and its Share 10 /
    // 30. For rows 0 and 25 both names are the same.
    const rows = Array.from({ length: 50 }, (_, index) => ({
      ...{ Name: `${key} ${index}`, Hours: index, Due: "2026-03-04" },
      ...(before && { Of: [`${before} ${index}`, `${before} ${(index * 7) % 50}`] }),
    }));
    return { key, title: `Database ${key}`, properties, rows };
  });
  const views = ["bar", "number"].map((type) => ({ database: "b", chart: { type, measure: "Hours" } }));
  return { title: "Tracker", databases, dashboard: { sections: [{ heading: "Now", views }] } };
}

/** The slowest of some rounds. */
const slowest = (run: () => void) => Math.max(...Array.from({ length: rounds }, () => measure(run)));

function benchPlan(): Measurement[] {
  const notes = workspace(largeWorkspace());
  // An open workspace knows its databases.
  indexDatabases(notes.pages);
  const plan = trackerPlan();
  let built: ToolOutcome | null = null;
  const planning = slowest(() => {
    built = runWorkspaceTool("build_workspace", plan, notes, context);
    const after = built?.workspace ?? notes;
    // Without this a refused plan would still yield a time, for work that could never be applied.
    if (findRefusal(notes, after, { by: "agent" })) throw new Error("The plan was refused");
    previewChanges(notes, after);
  });
  // The cast is for the compiler: it does not see the assignment inside the callback and would
  // take built for null here.
  const after = (built as ToolOutcome | null)?.workspace ?? notes;
  // Somebody wrote while the card was open.
  const [newest] = changePageBlocks(notes, "page_7", (blocks) => [...blocks, paragraph("new")]);
  const applying = slowest(() => {
    const [next] = bringIntoNewest({ before: notes, after }, newest);
    findRefusal(newest, next, { by: "agent" });
  });
  return [
    atMost("plan, check and preview 4 linked databases among 5,000 pages", planning, 100, "ms"),
    atMost("apply them after somebody wrote meanwhile", applying, 30, "ms"),
  ];
}

/** The tracker with a relation that both sides know. */
function pairedTracker(): Workspace {
  // Both sets of pages are in one workspace, so the rows are added to the tracker with the large
  // notes around it.
  const notes = workspace([...trackerPages(), ...largeWorkspace()]);
  const relation = { name: "Part of", type: "relation", relation: { database: "projects" } };
  const paired = runWorkspaceTool(
    "extend_database",
    { database: "tasks", properties: [relation] },
    notes,
    context,
  );
  return paired?.workspace ?? notes;
}

function benchRows(): Measurement[] {
  const notes = pairedTracker();
  // 500 rows share 300 projects: rows 0 and 300 both go to project 0, so projects 0 to 199 get two
  // new rows and the others up to 299 get one.
  const rows = Array.from({ length: 500 }, (_, index) => ({
    ...{ Name: `New ${index}`, Hours: index, Due: "2026-03-04", Tags: ["Garden", "New"] },
    "Part of": `project ${index % 300}`,
  }));
  // The outcome is dropped on purpose, otherwise the table would grow by 500 rows a round.
  const byAgent = slowest(() => {
    runWorkspaceTool("extend_database", { database: "tasks", rows }, notes, context);
  });
  return [atMost(`add 500 rows by name to a table of ${rowCount}, the agent`, byAgent, 150, "ms")];
}

/** Measures how the agent builds and fills databases in large notes. */
export const benchBuilding = (): Measurement[] => [...benchPlan(), ...benchRows()];
