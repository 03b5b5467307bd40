import { database, property, row } from "../../database/engine/databaseFixture.ts";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import type { Block, DatabaseBlock, Page, Workspace } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { run } from "./build/buildFixture.ts";
import type { ToolArguments, WritingTool } from "./tool.ts";
import { walkBlocks } from "./toolRecords.ts";

export const tasks = database(
  "tasks",
  [
    property("Name", "text"),
    property("Status", "status", { options: ["To do", "Done"] }),
    property("Due", "date"),
    property("Hours", "number"),
    property("Paid", "checkbox"),
  ],
  [row("r1", { name: "Write", status: "To do", hours: 2 }), row("r2", { name: "Read", status: "Done" })],
  { title: "Tasks" },
);

/** A workspace with a page of tasks and one that holds the given blocks. */
export const notes = (blocks: Block[], rest: Partial<Page> = {}): Workspace =>
  workspace([page("home", blocks, rest), page("list", [tasks])]);

/** Why a tool refuses a call. */
export function refusal(tool: WritingTool, from: Workspace, args: ToolArguments): string {
  try {
    run(tool, from, args);
  } catch (error) {
    return (error as Error).message;
  }
  return "";
}

/** The blocks of a page as one text: their names, with what is inside them in brackets. */
export function outline(blocks: readonly Block[] | undefined): string {
  return (blocks ?? [])
    .map((block) => {
      const name = blockLabel(block);
      const inside =
        block.type === "columns"
          ? block.columns.map((column) => outline(column.blocks)).join(" | ")
          : outline(block.children);
      return inside ? `${name}(${inside})` : name;
    })
    .join(", ");
}

function blockLabel(block: Block): string {
  if (block.type === "view") return block.layout.name;
  if (block.type === "addon") return block.text ?? "";
  if ("content" in block) return block.content;
  return block.type === "columns" ? "" : block.type;
}

/** Every id in some blocks, to see that none stands there twice. */
export function blockIds(blocks: readonly Block[]): string[] {
  const ids: string[] = [];
  walkBlocks(blocks, ({ id }) => ids.push(id));
  return ids;
}

/** The database with an id, on the page with an id. */
export function databaseOn({ pages }: Workspace, pageId = "list", databaseId = "tasks"): DatabaseBlock {
  return findDatabaseBlock(pages[pageId]?.blocks ?? [], databaseId) as DatabaseBlock;
}
