import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { isToolName, type ToolName } from "./agentTools.ts";
import type { ToolArguments } from "./tool.ts";

/** A place in the arguments of a call where a cover can stand. */
export interface CoverSlot {
  holder: Record<string, unknown>;
  key: "cover" | "_cover";
}

const objectsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isPlainObject) : []);
const coversOf = (rows: readonly unknown[]): CoverSlot[] =>
  rows.filter(isPlainObject).map((holder) => ({ holder, key: "_cover" }));

const none = () => [];

/** The places in the arguments of each tool where they may name a picture from the web. */
const slots: { readonly [Name in ToolName]: (args: ToolArguments) => CoverSlot[] } = {
  search: none,
  fetch: none,
  list_databases: none,
  build_workspace: ({ databases }) => objectsIn(databases).flatMap(({ rows }) => coversOf(objectsIn(rows))),
  extend_database: ({ rows }) => coversOf(objectsIn(rows)),
  add_dashboard: none,
  delete_rows: none,
  update_rows: ({ rows }) => coversOf(objectsIn(rows).map(({ set }) => set)),
  edit_page: (args) => [{ holder: args as Record<string, unknown>, key: "cover" }],
  edit_dashboard: none,
  edit_views: none,
  undo_last_change: none,
  create_page: none,
  append_to_page: none,
};

export const coverSlots = (toolName: string, args: ToolArguments): CoverSlot[] =>
  isToolName(toolName) ? slots[toolName](args) : [];
