/*
 * Guards what models are told of the tools: names and order, which ones have work here, and
 * schemas that are sound at every depth. A new, renamed or moved tool has to be entered in the
 * expected strings too.
 */
import { expect, test } from "vitest";
import { agentTools, runWorkspaceTool } from "./agentTools.ts";
import { context } from "./build/buildFixture.ts";
import { notes } from "./toolFixture.ts";

test("models see the tools in their order, and only the workspace tools run here", () => {
  const names = agentTools.map(({ name }) => name);
  expect(names.join(" ")).toBe(
    "search fetch list_databases build_workspace extend_database add_dashboard delete_rows update_rows edit_page edit_dashboard edit_views undo_last_change create_page append_to_page",
  );
  const others = names.filter((name) => !runsHere(name));
  expect(others.join(" ")).toBe("search fetch list_databases undo_last_change create_page append_to_page");
});

/** Each workspace tool refuses an empty call; any other name is left to whoever asked. */
function runsHere(name: string): boolean {
  try {
    // Null means that the name has no work here. A throw counts as running, since only a tool with
    // work can refuse the empty arguments.
    return runWorkspaceTool(name, {}, notes([]), context) !== null;
  } catch {
    return true;
  }
}

test("tools are told as JSON Schemas whose required fields exist", () => {
  const check = (schema: Record<string, unknown>) => {
    const {
      type,
      properties,
      required = [],
      items,
      anyOf,
    } = schema as {
      type?: string;
      properties?: object;
      required?: string[];
      items?: object;
      anyOf?: object[];
    };
    expect(type ?? anyOf).toBeTruthy();
    // The name goes in as an array, so that a dot in it is not read as a path.
    for (const field of required) expect(properties).toHaveProperty([field]);
    for (const inner of [...Object.values(properties ?? {}), ...(items ? [items] : []), ...(anyOf ?? [])])
      check(inner);
  };
  for (const { parameters } of agentTools) check({ ...parameters });
  // A function or a Date in a definition would not survive the trip through JSON and fails here.
  expect(JSON.parse(JSON.stringify(agentTools))).toEqual(agentTools);
});
