import { findPage } from "../../../model/pageMap.ts";
import { createBasicTools } from "../../mcp/basicTools.ts";
import type { ToolAnswer } from "../../mcp/mcpTool.ts";
import type { NotesText } from "../../mcp/readNotes.ts";
import { withPageViews } from "../../mcp/withPageViews.ts";
import { listDatabases } from "../../tools/build/listDatabases.ts";
import type { AgentToolHost } from "../agentHost.ts";
import type { ToolCall } from "../agentRecords.ts";
import { cutText } from "../chats/cutText.ts";
import type { OtherToolName } from "./writeTools.ts";

/** As much of an answer as a model is sent. */
export const longestResult = 20_000;

/** A long page loses the end of its text, and nothing that is needed to change it. */
function withinLimit<Notes extends { text: string }>(notes: Notes): Notes {
  const others = JSON.stringify({ ...notes, text: "" }).length;
  // A page may have thousands of others below it: then both lose their end.
  const room = Math.max(longestResult - others, longestResult / 2);
  let { text } = notes;
  let { length } = text;
  // Quotes and line breaks take more room than their letters.
  const sizeNow = () => JSON.stringify(text).length;
  for (let size = sizeNow(); size > room && length > 0; size = sizeNow()) {
    length = Math.floor(Math.min(length * (room / size), length - 1));
    text = cutText(notes.text, length);
  }
  return { ...notes, text };
}

type Reading = (host: AgentToolHost, args: ToolCall["args"]) => ToolAnswer;

/** A tool that apps outside have as well. */
const readAsApp =
  (name: string): Reading =>
  (host, args) =>
    createBasicTools({
      workspace: host.workspace(),
      readOnly: true,
      context: host.context(),
      update: () => {
        throw new Error("Nothing may change here");
      },
    })(name, args);

const readings: { readonly [Name in Exclude<OtherToolName, "undo_last_change">]: Reading } = {
  list_databases: (host) => listDatabases(host.workspace()),
  search: readAsApp("search"),
  fetch(host, args) {
    const notes = readAsApp("fetch")(host, args) as NotesText;
    const workspace = host.workspace();
    const page = findPage(workspace.pages, notes.id);
    return withinLimit(withPageViews(notes, workspace, page, host.context().people));
  },
};

/** Runs a tool that only reads. */
export function runReadingTool({ name, args }: ToolCall, host: AgentToolHost): ToolAnswer {
  if (!Object.hasOwn(readings, name)) throw new Error(`Unknown tool ${name}`);
  return readings[name as keyof typeof readings](host, args);
}
