import { isToolName, type ToolName } from "../../tools/agentTools.ts";

export interface ToolChange {
  /** What the card that asks is called; what the call makes has a title. */
  card: (title: string) => string;
  /** It changes how a workspace is built, which is not for the cheaper model. */
  isStructural: boolean;
}

/** The tools that change the workspace, for which the person is asked first; null for all others. */
const changes: { readonly [Name in ToolName]: ToolChange | null } = {
  search: null,
  fetch: null,
  list_databases: null,
  build_workspace: { card: (title) => `Build “${title}”`, isStructural: true },
  extend_database: { card: () => "Add to a database", isStructural: false },
  add_dashboard: { card: () => "Add a dashboard", isStructural: true },
  delete_rows: { card: () => "Delete rows", isStructural: false },
  update_rows: { card: () => "Change rows", isStructural: false },
  edit_page: { card: () => "Edit a page", isStructural: false },
  edit_dashboard: { card: () => "Change a dashboard", isStructural: true },
  edit_views: { card: () => "Change a database's views", isStructural: true },
  // It asks in its own words.
  undo_last_change: null,
  create_page: { card: (title) => `Create “${title}”`, isStructural: false },
  append_to_page: { card: () => "Add to a page", isStructural: false },
};

/** What a tool changes and how the person is asked; null for tools that change nothing by themselves. */
export const changeOf = (tool: string): ToolChange | null => (isToolName(tool) ? changes[tool] : null);
