/*
 * Tests the loop of writeAtLine against a scripted model server, and the messages that
 * writeAtLineMessage and textMessage build from a small workspace. The server is shared by the
 * whole file and has to be running before settings() reads its address. The message tests need no
 * server.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../../../server/fakeUpstream.ts";
import type { Block } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import type { AgentSettings } from "../agent/agentRecords.ts";
import { hostedProvider } from "../agent/models/providers.ts";
import { textMessage } from "./askAboutText.ts";
import { growAnswer } from "./growAnswer.ts";
import { writeAtLine, writeAtLineMessage } from "./writeAtLine.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  upstream = await startFakeUpstream();
});
afterAll(() => upstream.close());

/** One that searches by answering questions, as the server does. */
const settings = (): AgentSettings => ({
  source: "own",
  provider: hostedProvider,
  kind: "openai",
  baseUrl: `${upstream.url}/v1`,
  model: "main",
  apiKey: "key",
  webSearch: true,
  fastModel: "",
  editModel: "",
  effort: "",
});

test("an answer may look things up twice, and has to be written then", async () => {
  const search = { calls: [{ name: "web_search", arguments: { query: "When?" } }] };
  const found = { text: "In May", sources: [{ url: "https://example.com", title: "Dates" }] };
  const unknown = { text: "At the end", calls: [{ name: "delete_page" }] };
  // One reply for each request, in order. A search is itself a request to the model, so the five
  // are: first pass, its search, second pass, its search, last pass.
  const replies = [search, found, { calls: [...search.calls, { name: "delete_page" }] }, found, unknown];
  await fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(replies) });
  const told: string[] = [];
  // The second pass also calls a tool that isn't offered. The last one does so as well, but its
  // text is taken as the answer and the call is not run.
  const answer = await writeAtLine(
    settings(),
    "Request: write",
    {
      onText: () => {},
      onSearching: (isSearching) => told.push(isSearching ? "searching" : "writing"),
      onSources: (sources) => told.push(...sources.map(({ title }) => title)),
      onUsage: () => {},
    },
    new AbortController().signal,
  );
  expect(answer).toBe("At the end");
  // Once for each of the two searches.
  expect(told.filter((word) => word === "Dates")).toHaveLength(2);
  const asked = upstream.requests.map(({ body }) => JSON.parse(body));
  // The passes ask for 8000 tokens, which tells them from the search requests in between.
  const passes = asked.filter(({ max_tokens }) => max_tokens === 8000);
  // The last pass offers no tool. The default covers a request body that has no tools field.
  expect(passes.map(({ tools = [] }) => tools.length)).toEqual([1, 1, 0]);
  // The refused call comes back to the model as a result instead of ending the run.
  expect(JSON.stringify(passes[2].messages)).toContain("Unknown tool");
});

/**
 * A row with blocks of its own, to write inside a database.
 */
const row = { id: "r", cells: { name: "Trip" }, blocks: [paragraph("in-row", "Pack")] };
const trips = {
  id: "db",
  type: "database",
  title: "Trips",
  columns: [{ id: "name", name: "Name", type: "text" }],
  rows: [row],
} as unknown as Block;
/**
 * Two pages are titled "Letter", and the locked one must not show up in a message, neither as the
 * page nor as an example.
 */
const notes = workspace([
  page("trips", [trips], { title: "Trips" }),
  page("letter", [paragraph("a", "Dear all"), paragraph("line", "Old answer"), paragraph("old", "More")], {
    title: "Letter",
  }),
  page("secret", [paragraph("s", "Nobody knows")], { title: "Letter", passwordLocked: true }),
]);

/** An answer that stands in these blocks already. */
const answerIn = (...known: Block[]) => ({
  // Replaces the known blocks by one paragraph that holds the mark, under the id of the first;
  // growAnswer removes the others.
  markIn: (blocks: Block[], mark: string) => growAnswer(blocks, known, [paragraph(known[0]?.id ?? "", mark)]),
});

test("the model sees the page with a mark where it writes, and nothing of an answer before", () => {
  const old = answerIn(paragraph("line", "Old answer"), paragraph("old", "More"));
  // Both blocks of the earlier answer shrink to a single ▮. No other page qualifies as an example,
  // so the request follows the page directly.
  expect(writeAtLineMessage(notes, { pageId: "letter", blockId: "line" }, old, "Write")).toBe(
    'The page, with ▮ where your writing goes:\n"""\n# Letter\nDear all\n▮\n"""\n\nRequest: Write',
  );
  const secret = { pageId: "secret", blockId: "s" };
  expect(writeAtLineMessage(notes, secret, old, "Write")).not.toContain("Nobody");
  // The page of a row is a page of its own.
  const inRow = answerIn(paragraph("in-row", "Pack"));
  // The heading is the row's name, "Trip", and not the title of the page with the database.
  expect(writeAtLineMessage(notes, { pageId: "trips", blockId: "in-row" }, inRow, "Write")).toContain(
    '"""\n# Trip\n▮\n"""',
  );
});

// Each case gives the mode, the selection, the typed text and a piece the message must contain.
// The ▮ appears only without a selection, and " tides " is trimmed.
test.each([
  ["continue", "", "", 'before▮ after\n"""\n\nRequest: Continue writing from the cursor.'],
  ["improve", "it", "", "Selected text (between « »): it\n\nRequest: Improve the selected text."],
  ["research", "", " tides ", "Request: Research this and give me facts I can use here: tides."],
  ["research", "", "", "here (the subject is what I'm writing about at the cursor)."],
  ["custom", "", "Make it rhyme", "Request: Make it rhyme"],
] as const)("a question about a text: %s “%s” “%s”", (mode, selected, text, expected) => {
  const context = { pageId: "letter", blockId: "a", before: "before", selected, after: " after" };
  const message = textMessage(notes, context, mode, text);
  expect(message).toContain(expected);
  // The document part is there in every mode, with the title as a plain first line.
  expect(message).toContain("Letter\nDear all");
});
