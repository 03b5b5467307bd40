/*
 * Runs the agent loop against a fake upstream server whose replies are scripted, and checks what
 * is left in the chat, the workspace and the recorded requests. One server serves all the tests
 * and is emptied before each of them. The object from startChat holds all the state of one chat:
 * its say adds a user message and starts a run, and the callbacks and host of that run write back
 * into the same object. A test therefore scripts the replies first, waits for that, then says
 * something and reads the state, which is filled in even when the run rejects.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../../../../server/fakeUpstream.ts";
import { Refusal } from "../../../model/changeGate.ts";
import type { Block, Workspace } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import type { AgentRunCallbacks, AgentToolHost } from "../agentHost.ts";
import type { AgentMessage, AgentSettings } from "../agentRecords.ts";
import type { ChangeProposal } from "../changeProposal.ts";
import { stoppedBefore } from "../chats/messages.ts";
import type { ModelDraft } from "../modelContract.ts";
import { AgentPausedError } from "./agentPausedError.ts";
import { runAgent, truncatedCall } from "./runAgent.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  upstream = await startFakeUpstream();
});
afterAll(() => upstream.close());
// The script and the list of requests belong to the one shared server, so leftovers would be
// answered or counted in the next test. The list is emptied in place, because the server goes on
// adding to that same array.
beforeEach(async () => {
  await fetch(`${upstream.url}/script`, { method: "DELETE" });
  upstream.requests.length = 0;
});
/**
 * Each argument is one reply of the model, given out in order, one to a request. A step that calls
 * a tool needs a further reply after it.
 */
const script = (...replies: object[]) =>
  fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(replies) });
/** The models that were asked, one after another. */
const askedModels = () =>
  upstream.requests.flatMap(({ path, body }) => (path === "/script" ? [] : [JSON.parse(body).model]));

/**
 * The arguments may also be written as a string by hand, which is how a test sends JSON that
 * breaks off.
 */
const call = (name: string, args: object = {}) => ({ name, arguments: args });
const append = (markdown: string, id = "a") => call("append_to_page", { id, markdown });
/**
 * Gives the blocks of a page as one string, such as "One|Two"; a block without content shows its
 * type. A page that is gone gives undefined.
 */
const textOf = ({ pages }: Workspace, id = "a") =>
  pages[id]?.blocks.map((block: Block) => ("content" in block ? block.content : block.type)).join("|");

/** One chat over a workspace with the page "a", which says "One". */
function startChat() {
  // The closures below read their fields from this object when they are called, not when it is
  // made. That lets a test replace the answer, the notes or the draft handler in the middle of a
  // run.
  const chat = {
    notes: workspace([page("a", [paragraph("p1", "One")]), page("b", [])]),
    messages: [] as AgentMessage[],
    cards: [] as ChangeProposal[],
    used: 0,
    built: [] as string[],
    stop: new AbortController(),
    readOnly: false,
    answer: async (_card: ChangeProposal): Promise<boolean> => true,
    draft: (_draft: ModelDraft): unknown => undefined,
    host: {} as Partial<AgentToolHost>,
    /** The results of the last step, each as "!" for a failure and what it says. */
    results: (): string[] =>
      (
        chat.messages.findLast(({ parts }) => parts.some(({ type }) => type === "tool_result"))?.parts ?? []
      ).flatMap((part) => (part.type === "tool_result" ? [`${part.isError ? "!" : ""}${part.content}`] : [])),
    say(text: string, settings: Partial<AgentSettings> = {}) {
      chat.messages = [...chat.messages, { role: "user", parts: [{ type: "text", text }] }];
      const callbacks: AgentRunCallbacks = {
        // Taking over the whole list at each message keeps what was told before a run throws,
        // which is what the tests of stopping look at.
        onMessages: (messages) => {
          chat.messages = messages;
        },
        onDraft: (draft) => void chat.draft(draft),
        onUsage: () => void chat.used++,
        onSources() {},
        confirm: (card) => {
          chat.cards.push(card);
          return chat.answer(card);
        },
        onBuilt: (id) => void chat.built.push(id),
      };
      // The workspace is handed out by a function, so a tool sees the notes as they are at that
      // moment. What a test puts into its own host is spread last and wins over these defaults.
      const host: AgentToolHost = {
        workspace: () => chat.notes,
        context: () => ({ people: [], by: { userId: "ada", now: Date.now() } }),
        readOnly: chat.readOnly,
        // A change is worked out on the current notes and put in place in one synchronous step, so
        // nothing can come between reading and writing.
        update(change) {
          const [next, result] = change(chat.notes);
          chat.notes = next;
          return result;
        },
        ...chat.host,
      };
      return runAgent({
        settings: {
          source: "own",
          provider: "Other (OpenAI-compatible)",
          kind: "openai",
          baseUrl: `${upstream.url}/v1`,
          model: "main",
          apiKey: "any",
          webSearch: false,
          fastModel: "",
          editModel: "",
          effort: "",
          ...settings,
        },
        messages: chat.messages,
        host,
        callbacks,
        signal: chat.stop.signal,
      });
    },
  };
  return chat;
}

// The first reply makes two calls, and their results go back together in one user message, hence
// the roles user, assistant, user, assistant. Only the append asks with a card; the fetch runs
// without one. The array returned is the very one that was last passed to onMessages.
test("a run reads, asks before it writes, and ends with an answer in words", async () => {
  const chat = startChat();
  await script(
    { calls: [call("fetch", { id: "a" }), append("Two")] },
    { text: "Done", usage: { input: 1, output: 1 } },
  );
  const messages = await chat.say("Add a line");
  expect(messages).toBe(chat.messages);
  expect(messages.map(({ role }) => role)).toEqual(["user", "assistant", "user", "assistant"]);
  expect(chat.results().map((text) => JSON.parse(text))).toMatchObject([
    { title: "a", text: "One" },
    { ok: true, pageId: "a", made: ["Text added to the page"] },
  ]);
  expect(chat.cards).toMatchObject([
    { tool: "append_to_page", title: "Add to a page", changes: [{ id: "a", text: { added: ["Two"] } }] },
  ]);
  expect([textOf(chat.notes), chat.built]).toEqual(["One|Two", ["a"]]);
});

test("what asks for nothing new changes nothing, asks nobody and says so", async () => {
  const chat = startChat();
  const { notes } = chat;
  const same = call("edit_page", { id: "a", title: "a", edits: [{ find: "One", markdown: "One" }] });
  await script({ calls: [same, append(" ")] }, { text: "Done" });
  await chat.say("Write it again");
  const answer = { ok: true, pageId: "a", made: ["Nothing changes: all of it is so already"] };
  expect(chat.results().map((text) => JSON.parse(text))).toEqual([answer, answer]);
  expect([chat.cards, chat.built]).toEqual([[], []]);
  // Compares by identity: an equal copy of the notes would already count as a change.
  expect(chat.notes).toBe(notes);
});

// The handler of the card changes the notes before it says yes, as another person could. The
// append has to build on the notes as they are after the yes: blocks made from the older state
// would lose "Mine".
test("what somebody writes while the card is open stays, and a page that is gone takes nothing", async () => {
  const chat = startChat();
  chat.answer = async () => {
    const [a] = Object.values(chat.notes.pages);
    const blocks = [paragraph("p0", "Mine"), ...(a?.blocks ?? [])];
    chat.notes = { ...chat.notes, pages: { ...chat.notes.pages, a: { ...page("a", blocks) } } };
    return true;
  };
  await script({ calls: [append("Two")] }, { text: "Done" });
  await chat.say("Add a line");
  expect(textOf(chat.notes)).toBe("Mine|One|Two");

  // This time the page disappears while the card is open, so even an accepted change must fail,
  // and the model is told why.
  chat.answer = async () => {
    const { a: _gone, ...pages } = chat.notes.pages;
    chat.notes = { ...chat.notes, pages: pages as Workspace["pages"], rootPageIds: ["b"] };
    return true;
  };
  await script({ calls: [append("Three")] }, { text: "Sorry" });
  await chat.say("Once more");
  expect(chat.results()).toEqual([expect.stringMatching(/^!Not built: .*deleted meanwhile/)]);
});

// A row holds the name, the calls of one reply, the fields to replace in the chat, and the start
// of the one result expected. The "!" in each pattern comes from results() and stands for isError.
test.each([
  [
    "a declined card",
    [append("Two")],
    { answer: async () => false },
    /^!The person cancelled this change\. Nothing was made\./,
  ],
  ["a missing argument", [call("append_to_page", { id: "a" })], {}, /^!.*markdown/],
  ["unreadable arguments", [{ name: "append_to_page", arguments: '{"id": "a' }], {}, /^!.*not valid JSON/],
  ["an unknown page", [append("Two", "zz")], {}, /^!No page with that id/],
  ["an unknown tool", [call("fly")], {}, /^!Unknown tool fly/],
  [
    "a read-only workspace",
    [append("Two")],
    { readOnly: true },
    /^!This workspace is read-only for this person/,
  ],
  [
    "a locked page",
    [append("Two")],
    { host: { update: () => new Refusal("locked") } },
    /^!“Untitled” is locked/,
  ],
  ["no undo", [call("undo_last_change")], {}, /^!Undo isn't available here/],
  [
    "an undo that comes too late",
    [call("undo_last_change")],
    { host: { undo: () => "Too late." } },
    /^!Too late\.$/,
  ],
])("%s is told to the model, and changes nothing", async (_name, calls, setting, result) => {
  // Object.assign changes the chat itself and returns it, so the closures inside see the replaced
  // fields. A spread copy would leave them with the old ones.
  const chat = Object.assign(startChat(), setting);
  await script({ calls }, { text: "Sorry" });
  await chat.say("Do it");
  expect(chat.results()).toEqual([expect.stringMatching(result)]);
  expect(textOf(chat.notes)).toBe("One");
});

// The first call arrived whole, yet it is refused too: once a reply is marked as truncated, none
// of its calls is run. So no card is shown either.
test("a reply that was cut short changes nothing", async () => {
  const chat = startChat();
  await script({ calls: [append("Two"), append("Thr")], finish: "length" }, { text: "Sorry" });
  await chat.say("Add two lines");
  expect(chat.results()).toEqual([`!${truncatedCall}`, `!${truncatedCall}`]);
  expect(chat.cards).toEqual([]);
});

// The count of failures goes 1, 2, then back to 0 at the mixed step, where list_databases
// succeeds, then 1, 2, 3, which pauses the run after six requests. In the second run each step has
// one success, so only the limit of 12 steps can end it.
test("a run pauses when it only fails, or goes on for too long", async () => {
  const chat = startChat();
  const [bad, good] = [{ calls: [call("fly")] }, { calls: [call("list_databases"), call("fly")] }];
  await script(bad, bad, good, bad, bad, bad);
  const failing = chat.say("Fly");
  // Both checks wait for the same promise, so only one run is started.
  await expect(failing).rejects.toThrow(AgentPausedError);
  await expect(failing).rejects.toThrow("The last few tries didn't work");
  expect(askedModels()).toHaveLength(6);
  await script(...Array.from({ length: 13 }, () => good));
  await expect(chat.say("Go on")).rejects.toThrow("I stopped after 12 steps");
});

// The model is chosen once at the start of a run, so the first stays with "main" even after its
// append. The second finds an applied change and begins with "small", trimmed of its spaces. That
// reply asks for a dashboard, so it is dropped without being told or run, and "main" is asked anew
// with the next scripted reply. The dropped reply still cost something, which is why usage is
// counted five times and not four.
test("a chat builds with the main model and goes on with the one for changes, but for what is structural", async () => {
  const chat = startChat();
  const usage = { input: 1, output: 1 };
  await script({ calls: [append("Two")], usage }, { text: "Done", usage });
  await chat.say("Add a line", { editModel: "small" });
  const dashboard = call("add_dashboard", { pageId: "a", sections: [] });
  await script({ calls: [dashboard], usage }, { calls: [append("Three")], usage }, { text: "Done", usage });
  await chat.say("Add more", { editModel: " small " });
  expect(askedModels()).toEqual(["main", "main", "small", "main", "main"]);
  expect(chat.used).toBe(5);
  expect(textOf(chat.notes)).toBe("One|Two|Three");
});

// The first card is accepted; during the second the run is stopped and the card declined; the
// third call is not begun. It still gets a result, so that the chat holds no call without an
// answer.
test("after a stop every call is answered, and nothing more is changed", async () => {
  const chat = startChat();
  await script({ calls: [append("Two"), append("Three"), append("Four")] });
  chat.answer = async () => {
    // The card is added to the list before this is asked, so a length of 1 means the first one.
    if (chat.cards.length === 1) return true;
    chat.stop.abort();
    return false;
  };
  await expect(chat.say("Add lines")).rejects.toMatchObject({ name: "AbortError", message: "Stopped" });
  expect(chat.results()).toEqual([
    expect.stringContaining('"ok":true'),
    expect.stringMatching(/^!The person cancelled/),
    `!${stoppedBefore}`,
  ]);
  expect(textOf(chat.notes)).toBe("One|Two");
});

// Text arrives in pieces of four, so a limit of 1 stops the first answer at "Once", which is kept.
// "Look:" has five characters and stays below the limit of 6, so the second stop comes only when
// the plan counts a call under way. Its words are then dropped, and the last message is the
// question itself.
test("the words of a stopped answer stay, and those before a call that was on its way go", async () => {
  const chat = startChat();
  const slow = { pieceLength: 4, pause: 20 };
  await script(
    { text: "Once upon a time", ...slow },
    { text: "Look:", calls: [append("A long text")], ...slow },
  );
  for (const [enough, said] of [
    [1, "Once"],
    [6, "Tell me"],
  ] as const) {
    // A controller that has fired stays aborted, so the second round needs a new one.
    chat.stop = new AbortController();
    chat.draft = ({ text, plan }) => (text + "x".repeat(plan)).length > enough && chat.stop.abort();
    await expect(chat.say("Tell me")).rejects.toMatchObject({ name: "AbortError" });
    expect(chat.messages.at(-1)?.parts).toEqual([{ type: "text", text: said }]);
  }
});

// Merging happens only on the copy that is sent; the chat keeps two user messages. The slice
// passes over what is sent ahead of the chat.
test("requests that got no answer stay apart in the chat, and are sent together", async () => {
  const chat = startChat();
  chat.messages = [{ role: "user", parts: [{ type: "text", text: "One" }] }];
  await script({ text: "Yes" });
  const messages = await chat.say("Two");
  expect(messages.map(({ role }) => role)).toEqual(["user", "user", "assistant"]);
  const sent = JSON.parse(upstream.requests.at(-1)?.body ?? "").messages;
  expect(sent.slice(1)).toEqual([{ role: "user", content: "One\nTwo" }]);
});

// The paragraph has 9 times 5,000, or 45,000, characters and grows to 60,000 as JSON, since the
// quotes and the tab are escaped. The limit therefore has to hold for the escaped text, and the
// result must still parse, which cutting the finished JSON would break.
test("a long page loses the end of its text and keeps what is needed to change it", async () => {
  const chat = startChat();
  const long = page("a", [paragraph("p1", '"Quoted"\t'.repeat(5000))]);
  const days = Array.from({ length: 2000 }, (_, day) => page(`page_of_day_${day}`, [], { parentId: "b" }));
  chat.notes = workspace([long, { ...long, id: "b" }, ...days]);
  const calls = [call("fetch", { id: "a" }), call("fetch", { id: "b" })];
  await script({ calls }, { text: "Read" });
  await chat.say("Read it");
  const [result = "", withDays] = chat.results();
  expect(result.length).toBeLessThanOrEqual(20_000);
  expect(JSON.parse(result)).toMatchObject({
    text: expect.stringMatching(/cut: \d+ more characters\)$/),
    metadata: { subpages: [] },
  });
  // With 2,000 subpages both parts have to give way: at least 5,000 characters come before the
  // mark of the cut, and the list still reaches page_of_day_99.
  expect(withDays).toMatch(/^.{5000,}more characters\)".*page_of_day_99/);
});

test("pictures from the web are downloaded once and after the yes, and those that fail are named", async () => {
  const chat = startChat();
  const stored: string[] = [];
  const asked: string[] = [];
  // Starts at -1, so that the check for 0 fails if no card was ever shown.
  let askedBefore = -1;
  chat.answer = async () => {
    askedBefore = asked.length;
    return true;
  };
  const cover = `norvi-file:${"a".repeat(64)}`;
  chat.host = {
    fetchImage: async (url) => {
      asked.push(url);
      if (url.includes("gone")) throw new Error("Not found");
      return "data:image/png;base64,AAAA";
    },
    storeImage: async (picture) => {
      stored.push(picture);
      return cover as never;
    },
  };
  const plan = {
    title: "Films",
    databases: [
      {
        key: "films",
        title: "Films",
        properties: [{ name: "Name", type: "text" }],
        rows: [
          { Name: "A", _cover: "https://a.test/a.png" },
          { Name: "B", _cover: "https://a.test/a.png" },
          { Name: "C", _cover: "https://a.test/gone.png" },
        ],
      },
    ],
  };
  await script({ calls: [call("build_workspace", plan)] }, { text: "Done" });
  await chat.say("List films with their covers");
  expect(askedBefore).toBe(0);
  expect(asked).toEqual(["https://a.test/a.png", "https://a.test/gone.png"]);
  expect(chat.cards[0]?.summary.slice(-2)).toEqual(asked.map((url) => `Download a cover from ${url}`));
  expect(JSON.parse(chat.results()[0] ?? "").coversMissed).toEqual([
    "No cover from https://a.test/gone.png: Not found",
    expect.any(String),
  ]);
  // Splitting at the stored name counts its uses: rows A and B share one picture, which gives 2.
  // The downloaded data itself must not end up in the notes.
  const notes = JSON.stringify(chat.notes);
  expect(stored).toHaveLength(1);
  expect([notes.split(cover).length - 1, notes.includes("data:image")]).toEqual([2, false]);
});
