/** The tools that change the workspace: the person is asked first. */
export const writeTools: ReadonlySet<string> = new Set([
  "build_workspace",
  "extend_database",
  "add_dashboard",
  "delete_rows",
  "update_rows",
  "edit_page",
  "edit_dashboard",
  "edit_views",
  "create_page",
  "append_to_page",
]);

/** What the card that asks is called. */
export function proposalTitle(tool: string, title: string): string {
  switch (tool) {
    case "build_workspace":
      return `Build “${title}”`;
    case "extend_database":
      return "Add to a database";
    case "add_dashboard":
      return "Add a dashboard";
    case "delete_rows":
      return "Delete rows";
    case "update_rows":
      return "Change rows";
    case "edit_page":
      return "Edit a page";
    case "edit_dashboard":
      return "Change a dashboard";
    case "edit_views":
      return "Change a database's views";
    case "create_page":
      return `Create “${title}”`;
    default:
      return "Add to a page";
  }
}
