import { markdownRulesText } from "../../markdown/markdownRulesText.ts";
import type { ToolText } from "../tool.ts";
import { string } from "./schema.ts";

export const searchTool: ToolText = {
  description: "Searches page titles and text in this workspace. Empty query lists recent pages.",
  parameters: { type: "object", properties: { query: string() }, required: ["query"] },
};

export const fetchTool: ToolText = {
  description:
    "Reads one page as Markdown, by id; a database row id reads that row's own page. Its views list what each module shows right now.",
  parameters: { type: "object", properties: { id: string() }, required: ["id"] },
};

export const listDatabasesTool: ToolText = {
  description:
    "Lists every database: id, page, properties (with types and options) and a few row titles. Call this before changing or linking existing databases.",
  parameters: { type: "object", properties: {} },
};

export const undoLastChangeTool: ToolText = {
  description:
    "Reverts the last change you made in this chat, if nothing else changed the workspace since. Call it again to go back further.",
  parameters: { type: "object", properties: {} },
};

export const createPageTool: ToolText = {
  description: `Creates a plain page from Markdown. Give parentId to nest it. ${markdownRulesText}`,
  parameters: {
    type: "object",
    properties: { title: string(), markdown: string(), parentId: string() },
    required: ["title", "markdown"],
  },
};

export const appendToPageTool: ToolText = {
  description: `Adds Markdown to the end of an existing page. ${markdownRulesText}`,
  parameters: {
    type: "object",
    properties: { id: string(), markdown: string() },
    required: ["id", "markdown"],
  },
};
