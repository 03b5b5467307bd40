import { tryComputeCell } from "../../../database/engine/computing/databaseCells.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { databasesIn, indexDatabases } from "../../../model/databaseIndex.ts";
import type { DatabaseBlock, Workspace } from "../../../model/records.ts";
import { deepFreeze } from "../../../model/workspaceFixture.ts";
import type { ToolArguments, ToolContext, ToolOutcome, WritingTool } from "../tool.ts";

export const context: ToolContext = {
  people: [{ id: "u1", name: "Ada" }],
  by: { userId: "agent", now: new Date(2026, 2, 4).getTime() },
};

/** Runs a tool on a workspace that nobody may change in place. */
export const run = (tool: WritingTool, workspace: Workspace, args: ToolArguments): ToolOutcome =>
  tool(deepFreeze(workspace), args, context);

export function databaseCalled(workspace: Workspace, title: string): DatabaseBlock {
  const all = Object.values(workspace.pages).flatMap(({ blocks }) => databasesIn(blocks));
  return all.find((database) => database.title === title) as DatabaseBlock;
}

/** A database as a person reads it: a line with the names of its properties, then one for each row. */
export function table(workspace: Workspace, title: string): string[] {
  const database = databaseCalled(workspace, title);
  const index = indexDatabases(workspace.pages);
  const lines = database.rows.map((row) =>
    database.columns.map((column) => {
      const { value, error } = tryComputeCell(database, row, column, index, context.people);
      return error === undefined ? valueToText(value) : `! ${error}`;
    }),
  );
  return [database.columns.map(({ name }) => name), ...lines].map((cells) => cells.join(" | "));
}
