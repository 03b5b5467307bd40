import type { Signature } from "../../database/engine/rows/stampRow.ts";
import type { Person } from "../../model/people.ts";
import type { Workspace } from "../../model/records.ts";

/** A refusal, for the model: a whole English sentence that names what exists instead. */
export class BuildError extends Error {}

/** A refusal that an app outside reads, in the words of its own protocol. */
export class McpToolError extends Error {}

/** What the call names is not there. In another workspace it may be. */
export class NothingThere extends McpToolError {}

/** What a call came with. Models and apps write it, so every value is looked at before it is used. */
export type ToolArguments = Readonly<Record<string, unknown>>;

/** A tool as models and apps are told of it. */
export interface ToolDefinition {
  name: string;
  description: string;
  /** A JSON Schema of type "object". */
  parameters: { type: "object"; properties: Record<string, unknown>; required?: string[] };
}

/** The same without its name, which `agentTools.ts` gives it. */
export type ToolText = Omit<ToolDefinition, "name">;

/** For whom a tool works. */
export interface ToolContext {
  /** Whom cells may name. */
  people: readonly Person[];
  /** Whose name and time new and changed rows carry. */
  by: Signature;
}

export interface ToolOutcome {
  /** Pages that the tool did not change are the very records it was given: preview and undo go by that. */
  workspace: Workspace;
  /** The page to show afterwards. */
  pageId: string;
  /** Short English lines saying what was made: on the card, and in the answer to the model. */
  summary: string[];
  /** The databases that a plan made, by its keys. */
  databaseIds?: Record<string, string>;
}

/**
 * A tool that changes the notes. It runs once: inside a `store.update`, or ahead of the card that asks the person,
 * and then that very run is brought into the newest workspace. Running it again would make other ids than those in
 * its answer. It is given the whole workspace and never a view of it, since what it answers is stored; what is
 * behind the notes password it neither reads nor names.
 */
export type WritingTool = (workspace: Workspace, args: ToolArguments, context: ToolContext) => ToolOutcome;
