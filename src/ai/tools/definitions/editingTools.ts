import { markdownRulesText } from "../../markdown/markdownRulesText.ts";
import type { ToolText } from "../tool.ts";
import { arrayOf, boolean, number, object, oneOf, string } from "./schema.ts";
import { sectionsSchema, tileChangeSchema, viewTabSchema } from "./tilePlan.ts";

export const addDashboardTool: ToolText = {
  description:
    'Adds dashboard sections to an existing page: number cards, charts, filtered tables and boards, each a live view of a database. They go at the end unless after names where: a line of fetch\'s output to put them right after (for example the callout at the top of the page), or "start". Columns can move blocks already on the page into them.',
  parameters: {
    type: "object",
    properties: {
      pageId: string(),
      after: string(
        'Put the sections right after this block, named as a line of fetch\'s output, or "start" for the top of the page. Left out, they go at the end.',
      ),
      sections: sectionsSchema,
      fullWidth: boolean(
        "Set the page to full width. Only for a page you created in this chat; never for the person's own pages.",
      ),
    },
    required: ["pageId", "sections"],
  },
};

const pageEdit = object(
  {
    find: string(
      "A line of fetch's output, or enough of it to be unique: only that line changes. Several lines can be named together. The opening fence stands for a whole code block.",
    ),
    markdown: string(
      "The line as it should be. With its marker (##, - [ ]) it also says the kind; a line named without its marker keeps it. Empty deletes the line, with what is nested in it.",
    ),
    place: oneOf(["replace", "before", "after"], "Default: replace."),
    occurrence: number(
      "When several lines have the same text: 1 for the first on the page, 2 for the second, and so on.",
    ),
  },
  ["find"],
);

export const editPageTool: ToolText = {
  description: `Rewrites, deletes or inserts text on an existing page (or a database row's own page, by the row id), and sets a page's title, icon and cover. Each edit finds a line of fetch's output and replaces it with Markdown (empty Markdown deletes it), or puts Markdown before or after it. Text can be rewritten; databases, views and images can only have Markdown put before or after them. ${markdownRulesText}`,
  parameters: {
    type: "object",
    properties: {
      id: string("A page id, or a database row's id for that row's own page."),
      edits: arrayOf(pageEdit, "Applied in order."),
      title: string(
        "A new title for the page. To rename a database and its page together, use extend_database's title.",
      ),
      icon: string("The page's icon: one emoji, or empty text to remove it."),
      cover: string(
        "The page's cover: an https link to an image or to a web page whose preview image is used (downloaded into the workspace), or empty text to remove it. Only when the person asks for it.",
      ),
    },
    required: ["id"],
  },
};

export const editDashboardTool: ToolText = {
  description:
    "Removes or replaces views (charts, number cards, tables, boards, modules) on a page, each found by its name as fetch lists it under views. A module is replaced whole: send its full module. To add views, use add_dashboard.",
  parameters: {
    type: "object",
    properties: {
      pageId: string(),
      remove: arrayOf(string(), "Names of views to remove."),
      change: arrayOf(
        object({ name: string("The view's current name."), to: tileChangeSchema }, ["name", "to"]),
      ),
    },
    required: ["pageId"],
  },
};

export const editViewsTool: ToolText = {
  description:
    "Adds, changes or removes a database's own view tabs: the tabs above the database, each with its layout, grouping, filters, sort, shown properties and card cover. A view named like an existing tab changes only what you send; a new name adds a tab. open picks the tab shown first. For views on a dashboard page, use add_dashboard and edit_dashboard.",
  parameters: {
    type: "object",
    properties: {
      database: string("Database id from list_databases."),
      views: arrayOf(viewTabSchema),
      remove: arrayOf(string(), "Names of tabs to remove."),
      open: string("Name of the tab to show first."),
    },
    required: ["database"],
  },
};
