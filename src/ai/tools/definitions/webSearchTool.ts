import type { ToolDefinition } from "../tool.ts";
import { string } from "./schema.ts";

/** For providers whose models cannot search by themselves: a search is a question to one that can. */
export const webSearchTool: ToolDefinition = {
  name: "web_search",
  description:
    "Searches the web and returns an answer with sources. Use it for facts, prices, statistics, news and anything that may have changed recently.",
  parameters: {
    type: "object",
    properties: { query: string("What to find out, as a full question.") },
    required: ["query"],
  },
};
