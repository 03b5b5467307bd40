/*
 * Times a search and an insert of rows by calling their functions directly on fixture notes, then
 * joins both results with those of the other agent benchmarks in one list. The notes are built
 * before the clock starts, so only the call itself counts. The list is filled from top to bottom
 * and each awaited benchmark ends before the next begins, so they do not slow each other down.
 */
import { addRowsByName } from "../src/ai/mcp/addRowsByName.ts";
import { searchPages } from "../src/ai/mcp/searchPages.ts";
import type { ToolContext } from "../src/ai/tools/tool.ts";
import { database, property, row } from "../src/database/engine/databaseFixture.ts";
import { withPage } from "../src/model/pageMap.ts";
import type { Page } from "../src/model/records.ts";
import { page, paragraph, workspace } from "../src/model/workspaceFixture.ts";
import { benchBuilding } from "./agentBuilding.ts";
import { benchPanel } from "./agentPanel.ts";
import { benchRelay } from "./agentRelay.ts";
import { benchAgentServer } from "./agentServer.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { largeWorkspace, measure } from "./store.ts";
import { benchWritingHelp } from "./writingHelp.ts";

const context: ToolContext = { people: [], by: { userId: "usr_1", now: 1 } };

/** A word that no page has, so that all of them are looked through. */
const absent = "zeppelin";

function benchSearch(): Measurement[] {
  let notes = workspace(largeWorkspace());
  const first = measure(() => searchPages(notes, absent));
  // The pages edited are 0, 37, 74 and so on up to 49 * 37 = 1813, a different one each time.
  const later = Array.from({ length: 50 }, (_, edit) => {
    const edited = notes.pages[`page_${edit * 37}`] as Page;
    // The edits pile up in notes, and each makes a new page object with a new block array. This
    // happens before the clock starts. A page needs at least four blocks here, as with(3, …)
    // throws a RangeError beyond the end.
    notes = withPage(notes, { ...edited, blocks: edited.blocks.with(3, paragraph("new", `Edit ${edit}`)) });
    return measure(() => searchPages(notes, absent));
  });
  return [
    atMost("search through 5,000 pages with 100,000 blocks, first", first, 500, "ms"),
    atMost("the same after one edit, 95th percentile", quantile(later, 0.95), 50, "ms"),
  ];
}

function benchRows(): Measurement[] {
  const relation = (name: string, relationDatabaseId: string, relationPairColumnId: string) =>
    property(name, "relation", { relationDatabaseId, relationPairColumnId });
  const rowsOf = (name: string, count: number) =>
    Array.from({ length: count }, (_, index) => row(`${name}_${index}`, { name: `${name} ${index}` }));
  const tasks = database(
    "tasks",
    [property("Name", "text"), property("Amount", "number"), relation("Project", "projects", "tasks")],
    rowsOf("task", 10_000),
  );
  const projects = database(
    "projects",
    [property("Name", "text"), relation("Tasks", "tasks", "project")],
    rowsOf("project", 1000),
  );
  const notes = workspace([page("one", [tasks]), page("two", [projects])]);
  // The last row names project 499 and project 500, so all names exist among the 1000 projects.
  // Neighbouring rows share a project: rows 0 and 1 both name project 1. Amount comes as text such
  // as "$7" although its column is a number.
  const rows = Array.from({ length: 500 }, (_, index) => ({
    Name: `New ${index}`,
    Amount: `$${index}`,
    Project: [`project ${index}`, `project ${index + 1}`],
  }));
  const time = measure(() => addRowsByName(notes, "tasks", rows, context));
  return [atMost("add 500 rows by name, linked both ways, to 10,000", time, 150, "ms")];
}

/** Measures what the agent and apps do in a large workspace. */
export const benchAgent = async (): Promise<Measurement[]> => [
  ...benchSearch(),
  ...benchRows(),
  ...benchBuilding(),
  ...(await benchAgentServer()),
  ...(await benchRelay()),
  ...(await benchPanel()),
  ...(await benchWritingHelp()),
];
