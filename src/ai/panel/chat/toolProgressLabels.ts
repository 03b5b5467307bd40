import type { ToolName } from "../../tools/agentTools.ts";

/** What the chat says while a tool works. */
const toolProgressLabels: { readonly [Name in ToolName | "web_search"]: string } = {
  search: "Searching your pages",
  web_search: "Searching the web",
  delete_rows: "Deleting rows",
  undo_last_change: "Undoing my last change",
  fetch: "Reading a page",
  list_databases: "Looking at your databases",
  build_workspace: "Building",
  extend_database: "Changing a database",
  add_dashboard: "Adding a dashboard",
  create_page: "Writing a page",
  append_to_page: "Adding to a page",
  update_rows: "Changing rows",
  edit_page: "Editing a page",
  edit_dashboard: "Changing a dashboard",
  edit_views: "Changing views",
};

/** A tool that is not listed goes by its own name. */
export const toolProgress = (name: string): string =>
  Object.hasOwn(toolProgressLabels, name)
    ? toolProgressLabels[name as keyof typeof toolProgressLabels]
    : name;
