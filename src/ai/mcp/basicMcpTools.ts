import type { McpTool } from "./mcpTool.ts";

const text = { type: "string" };
const described = (description: string, type = "string") => ({ type, description });

function tool(
  name: string,
  title: string,
  isReading: boolean,
  description: string,
  properties: Record<string, unknown>,
  required: string[] = [],
): McpTool {
  return {
    name,
    description,
    inputSchema: { type: "object", properties, ...(required.length > 0 && { required }) },
    annotations: { title, readOnlyHint: isReading, destructiveHint: false, openWorldHint: false },
  };
}

const foundPage = {
  type: "object",
  properties: { id: text, title: text, url: text, workspace: text },
  required: ["id", "title", "url"],
};

/** The tools that every app outside can call. */
export const basicMcpTools: readonly McpTool[] = [
  tool(
    "list_workspaces",
    "List workspaces",
    true,
    "Lists the Ruvel workspaces this person can use, with their ids.",
    {},
  ),
  {
    ...tool(
      "search",
      "Search notes",
      true,
      "Searches page titles and text across the person's Ruvel workspaces. Returns page ids to pass to fetch.",
      {
        query: described("Words to look for. Empty lists recent pages."),
        workspaceId: described("Only search this workspace."),
      },
      ["query"],
    ),
    outputSchema: {
      type: "object",
      properties: { results: { type: "array", items: foundPage } },
      required: ["results"],
    },
  },
  {
    ...tool(
      "fetch",
      "Read a page",
      true,
      "Reads one Ruvel page as Markdown, by the id search returned.",
      { id: text },
      ["id"],
    ),
    outputSchema: {
      type: "object",
      properties: { id: text, title: text, text, url: text, metadata: { type: "object" } },
      // The page of a database row has no address.
      required: ["id", "title", "text"],
    },
  },
  tool(
    "create_page",
    "Create a page",
    false,
    "Creates a page in a Ruvel workspace from Markdown (headings, lists, - [ ] to-dos, > quotes, ``` code, ---). Give parentId (a page id from search) to put it inside another page.",
    { workspaceId: text, title: text, markdown: text, parentId: text },
    ["workspaceId", "title"],
  ),
  tool(
    "append_to_page",
    "Add to a page",
    false,
    "Adds Markdown to the end of an existing Ruvel page, by the id search returned.",
    { id: text, markdown: text },
    ["id", "markdown"],
  ),
  tool(
    "add_rows",
    "Add database rows",
    false,
    "Adds rows to a Ruvel database. fetch the page that shows it first: it prints the database id and its property names. Each row maps property names to values: numbers, YYYY-MM-DD dates, true/false checkboxes, select options (new ones are added), and for a relation the titles (first column) or row ids of rows in the related database, linked both ways. Computed properties are skipped.",
    {
      databaseId: described(
        "The id that fetch shows as (database id …). On the hosted server give workspaceId/databaseId, or workspaceId as well.",
      ),
      workspaceId: text,
      rows: {
        type: "array",
        items: { type: "object" },
        description:
          'For example [{"Description": "Rent", "Date": "2026-11-01", "Amount": 1000, "Category": "Rent"}]',
      },
    },
    ["databaseId", "rows"],
  ),
];
