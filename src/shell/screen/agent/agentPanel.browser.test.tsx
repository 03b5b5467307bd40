/*
 * Drives the agent's panel in a browser against a scripted provider. answerWith replaces
 * window.fetch, hands out the given replies one per chat request and records what was asked;
 * openAgent opens a screen with one page and waits for the launcher; setUpKey fills in a provider.
 * The tests then type, approve or cancel, and compare the workspace, the screen and the recorded
 * requests with what they expect.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page as browserPage, userEvent } from "vitest/browser";
import type { ServerConfig } from "../../../api/contract/records.ts";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import type { Block } from "../../../model/records.ts";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import { endFirstScreen } from "../../../ui/lazyPart.tsx";
import { testTeam } from "../../shellFixture.tsx";
import { openScreen } from "../screenFixture.tsx";
// Ahead of the first test, which would wait for all of its code.
import "./AgentParts.tsx";

/**
 * Kept from before any test replaces it, both to restore it and to let unrelated requests through.
 */
const realFetch = window.fetch;
afterEach(() => {
  window.fetch = realFetch;
  localStorage.clear();
});

interface Asked {
  address: string;
  key: string;
  body: { messages?: { role: string; content: string }[] };
}

/** Answers as a provider does, with the given replies in their order; everything that was asked is in the list. */
function answerWith(...replies: object[]): Asked[] {
  const asked: Asked[] = [];
  window.fetch = vi.fn(async (input: RequestInfo | URL, init: RequestInit = {}) => {
    const address = String(input);
    // Matches the /v1 address of a provider and the chat address of the server; all other requests
    // go to the real fetch.
    if (!/\/v1|\/agent\/chat\/comp/.test(address)) return realFetch(input, init);
    const headers = new Headers(init.headers);
    // Providers take the key in different headers; from authorization it comes with its scheme, as
    // in “Bearer secret-1”.
    const key = headers.get("x-api-key") ?? headers.get("authorization") ?? "";
    asked.push({ address, key, body: JSON.parse(String(init.body ?? "{}")) });
    // A request for the list of models uses up no reply, so the script stays in step with the
    // chat.
    if (address.includes("/models")) return Response.json({ data: [{ id: "one" }] });
    const event = (choice: object) => `data: ${JSON.stringify({ choices: [choice] })}\n\n`;
    // Once the script has run out, every further chat request is answered with “Done”.
    const reply = replies.shift() ?? { content: "Done" };
    // The finish reason has to fit the reply: “tool_calls” says that a tool is to be run before
    // the model goes on, “stop” ends the turn.
    const finish = "tool_calls" in reply ? "tool_calls" : "stop";
    return new Response(
      `${event({ delta: reply })}${event({ delta: {}, finish_reason: finish })}data: [DONE]\n\n`,
    );
  });
  return asked;
}

/**
 * The arguments are a JSON string inside the JSON of the event, as the chat format of OpenAI has
 * them.
 */
const call = (name: string, args: object) => ({
  tool_calls: [{ index: 0, id: "call_1", function: { name, arguments: JSON.stringify(args) } }],
});

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (name: string) => browserPage.getByRole("button", { name, exact: true }).click();
const messageBox = () => browserPage.getByRole("textbox", { name: "Message the agent" });

/** The device keeps what tests write: each has a page of its own. */
async function openAgent(
  pageId: string,
  account?: Parameters<typeof openScreen>[1],
  blocks: Block[] = [paragraph(`${pageId}-1`, "Milk")],
) {
  const [screen, close] = await openScreen([page(pageId, blocks)], account);
  endFirstScreen();
  // The launcher may appear later than the screen, so it is awaited before a test may press it.
  await expect.poll(() => find(".agent-launcher")).not.toBeNull();
  return { screen, close };
}

async function setUpKey() {
  await browserPage.getByLabelText("Provider").selectOptions("Other (OpenAI-compatible)");
  await browserPage.getByLabelText("Address").fill("https://ai.example.com/v1");
  await browserPage.getByLabelText("API key").fill("secret-1");
  await press("Done");
}

test("what is asked from elsewhere waits in the message box until there is a key", async () => {
  const asked = answerWith({ content: "Here are your cards" });
  const { screen, close } = await openAgent("Cards");
  const onTaken = vi.fn();
  screen.memory.set({ agent: { isOpen: true, request: { id: 1, prompt: "Make cards", onTaken } } });
  await expect.poll(() => find(".agent-setup")).not.toBeNull();
  await setUpKey();
  await expect.element(messageBox()).toHaveValue("Make cards");
  expect(onTaken).not.toHaveBeenCalled();
  await press("Send");
  await expect.element(browserPage.getByText("Here are your cards")).toBeVisible();
  await expect.element(messageBox()).toHaveValue("");
  // The preset that was there before never saw the key.
  expect(new Set(asked.map(({ address, key }) => `${new URL(address).host} ${key}`))).toEqual(
    new Set(["ai.example.com Bearer secret-1"]),
  );
  close();
});

test("a change is taken back as long as nobody wrote on its page since", async () => {
  const append = call("append_to_page", { id: "Home", markdown: "Bread" });
  // Each question uses up two replies, first the tool call and then the words after it, so these
  // eight serve four questions.
  const asked = answerWith(
    ...[append, { content: "Added" }, append, { content: "Again" }],
    ...[call("undo_last_change", {}), { content: "I can't" }, append, { content: "Then not" }],
  );
  const { screen, close } = await openAgent("Home");
  const texts = () => screen.pages().Home?.blocks.map((block) => "content" in block && block.content);
  await userEvent.click(find(".agent-launcher") as HTMLElement);
  await setUpKey();
  for (const reply of ["Added", "Again"]) {
    await messageBox().fill("Add bread");
    await userEvent.keyboard("{Enter}");
    await press("Apply");
    await expect.element(browserPage.getByText(reply)).toBeVisible();
  }
  expect(texts()).toEqual(["Milk", "Bread", "Bread"]);
  await press("Undo last change");
  expect(texts()).toEqual(["Milk", "Bread"]);
  const home = screen.pages().Home ?? page("gone");
  // A change by hand on the agent's page, after which the button must go: undoing now could
  // overwrite “Milk, two”.
  screen.actions.updatePage({
    ...home,
    blocks: home.blocks.toSpliced(0, 1, paragraph("Home-1", "Milk, two")),
  });
  await expect.poll(() => document.body.textContent?.includes("Undo last change")).toBe(false);

  const ask = async (text: string, answer: string, reply: string) => {
    await messageBox().fill(text);
    await userEvent.keyboard("{Enter}");
    await press(answer);
    await expect.element(browserPage.getByText(reply)).toBeVisible();
  };
  await ask("Take it back", "Apply", "I can't");
  // The last message of the last request is what the tool answered, so this is how the model
  // learns of the refusal.
  expect(asked.at(-1)?.body.messages?.at(-1)?.content).toMatch(/^Those pages were edited after my change/);
  expect(texts()).toEqual(["Milk, two", "Bread"]);
  // After “Cancel” the model still gets its turn and replies, but no page was changed, so none may
  // be announced as open.
  await ask("Add bread", "Cancel", "Then not");
  expect(document.body.textContent).not.toContain("The changed page is open");
  close();
});

test("the row that is open is told by its name, written on, and open afterwards", async () => {
  const asked = answerWith(call("append_to_page", { id: "r1", markdown: "In blue" }), { content: "Written" });
  const rows = [row("r1", { name: "Paint" }), row("r2", { name: "Glue" })];
  const tasks = database("tasks", [property("Name", "text")], rows);
  const { screen, close } = await openAgent("Tasks", undefined, [tasks]);
  const showRow = (rowId: string) =>
    screen.memory.set({ pendingPeek: { pageId: "Tasks", blockId: "tasks", rowId } });
  const openRow = () => find(".row-peek .page-title-input");
  await userEvent.click(find(".agent-launcher") as HTMLElement);
  await setUpKey();
  showRow("r1");
  await expect.poll(openRow).toHaveProperty("value", "Paint");
  await messageBox().fill("Write here");
  await userEvent.keyboard("{Enter}");
  await expect.element(browserPage.getByRole("group", { name: "Approve change" })).toHaveTextContent("Paint");
  expect(asked.at(-1)?.body.messages?.[0]?.content).toContain('the database row "Paint" (id r1) open');
  // Another row is opened while the approval waits. The change is bound to the id r1, not to what
  // is on screen, so “Apply” writes on Paint and brings it back.
  showRow("r2");
  await expect.poll(openRow).toHaveProperty("value", "Glue");
  await press("Apply");
  await expect.poll(openRow).toHaveProperty("value", "Paint");
  await expect.poll(() => find(".row-peek")?.textContent).toContain("In blue");
  close();
});

test("blocks that are handed over are named, and a deleted chat stays away while its run ends", async () => {
  // Only the tool call is scripted, and it is not approved, so the run is still waiting when its
  // chat is deleted.
  const asked = answerWith(call("append_to_page", { id: "List", markdown: "Bread" }));
  const { screen, close } = await openAgent("List");
  sendEvent("norvi:agent-selection", { blockIds: ["List-1"] });
  await expect.poll(() => find(".agent-setup")).not.toBeNull();
  await setUpKey();
  await expect.element(browserPage.getByText("1 block")).toBeVisible();
  // A unique text, because the device keeps chats and the entry is looked up by name.
  const request = `Sort this ${crypto.randomUUID()}`;
  await messageBox().fill(request);
  await userEvent.keyboard("{Enter}");
  await expect.element(browserPage.getByRole("button", { name: "Apply" })).toBeVisible();
  expect(asked.at(-1)?.body.messages?.[0]?.content).toMatch(/<selected>\s*Milk\s*<\/selected>/);

  await press("Previous chats");
  const entry = browserPage.getByRole("button", { name: `Delete chat ${request}` });
  await entry.click();
  await expect.element(entry).not.toBeInTheDocument();
  // The list is read again when it opens.
  await press("Previous chats");
  // The press before closes the list and this one opens it again.
  await press("Previous chats");
  // Waits for the list or its empty form to be drawn; otherwise the entry could be missing just
  // because nothing is there yet.
  await expect.poll(() => find(".agent-history, .agent-history-empty")).not.toBeNull();
  await expect.element(entry).not.toBeInTheDocument();
  expect(screen.pages().List?.blocks).toHaveLength(1);
  close();
});

test("encrypted notes reach the server's AI only after a yes", async () => {
  const asked = answerWith({ content: "Here it is" });
  // An encrypted team whose server offers its own AI: the case in which sending needs consent.
  const activeTeam = testTeam("owner", { encrypted: true });
  const config = { agent: { hosted: true } } as ServerConfig;
  const { close } = await openAgent("Secret", { activeTeam, config });
  // The first question is answered with no and the second with yes, so one text goes through both
  // ways.
  const confirm = vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValueOnce(true);
  await userEvent.click(find(".agent-launcher") as HTMLElement);
  await messageBox().fill("Read my page");
  await userEvent.keyboard("{Enter}");
  await expect.element(browserPage.getByRole("radio", { name: "Your own API key" })).toBeInTheDocument();
  expect(asked).toEqual([]);

  await press("Done");
  await expect.element(messageBox()).toHaveValue("Read my page");
  await press("Send");
  await expect.element(browserPage.getByText("Here it is")).toBeVisible();
  expect(confirm).toHaveBeenCalledTimes(2);
  // Exactly one request, and to the server of the team rather than to a provider.
  expect(asked.map(({ address }) => new URL(address).pathname)).toEqual([
    "/api/teams/team_1/agent/chat/completions",
  ]);
  close();
});

test("whoever keeps notes on the device alone is told how the server's AI comes to them, by keyboard, too", async () => {
  const { innerWidth, innerHeight } = window;
  await browserPage.viewport(1200, 800);
  onTestFinished(() => browserPage.viewport(innerWidth, innerHeight));
  const openDialog = vi.fn();
  const { close } = await openAgent("Alone", {
    config: { agent: { hosted: true } } as ServerConfig,
    openDialog,
  });
  find(".agent-launcher")?.focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(browserPage.getByRole("radio", { name: "Ruvel AI" })).toHaveFocus();
  // Listens on the window, where the event arrives after the elements inside have handled it, so
  // defaultPrevented tells whether the key was used on the way.
  const isUsed = new Promise((tell) =>
    window.addEventListener("keydown", (event) => tell(event.defaultPrevented), { once: true }),
  );
  await userEvent.keyboard("{Escape}");
  // Else it would close an open row, too.
  expect(await isUsed).toBe(true);
  await expect.poll(() => document.activeElement?.className).toBe("agent-launcher");
  await userEvent.keyboard("{Enter}");
  // Without a team the server's AI cannot be used yet, so the choice cannot be finished here, only
  // continued by turning on sync.
  await expect.element(browserPage.getByRole("button", { name: "Done" })).toBeDisabled();
  await press("Turn on cloud sync");
  expect(openDialog).toHaveBeenCalledWith({ kind: "create-team", workspace: "personal" });
  close();
});

test("its button covers no open tab", async () => {
  const { close } = await openAgent("Tabs");
  await press("New tab");
  await expect.poll(() => find(".tab-dock")).not.toBeNull();
  // A missing element gives NaN, and since NaN is not greater than 0, the poll goes on instead of
  // passing.
  const edge = (selector: string, side: "top" | "bottom") =>
    find(selector)?.getBoundingClientRect()[side] ?? Number.NaN;
  await expect.poll(() => edge(".tab-dock", "top") - edge(".agent-launcher", "bottom")).toBeGreaterThan(0);
  close();
});

test("its button says its name, and on a phone the keys stay out of the page under the panel", async () => {
  const { innerWidth, innerHeight } = window;
  await browserPage.viewport(390, 800);
  onTestFinished(() => browserPage.viewport(innerWidth, innerHeight));
  const { close } = await openAgent("Phone");
  await press("Agent");
  const title = () => find(".page-title-input");
  // checkVisibility needs the option to count an element hidden by the visibility property; a
  // missing title would give undefined and not pass for false.
  await expect.poll(() => title()?.checkVisibility({ visibilityProperty: true })).toBe(false);
  // An element that is not visible takes no focus, so this call must have no effect.
  title()?.focus();
  expect(document.activeElement).not.toBe(title());
  await press("Minimize agent");
  await expect.poll(() => title()?.checkVisibility({ visibilityProperty: true })).toBe(true);
  close();
});

test("on a tablet it leaves the page its room: the pages give way to it, and come back", async () => {
  const { innerWidth, innerHeight } = window;
  await browserPage.viewport(820, 1180);
  onTestFinished(() => browserPage.viewport(innerWidth, innerHeight));
  const { close } = await openAgent("Tablet");
  // Lists the panels that are there, always in this order, so that a single comparison shows both
  // which is open and that the other is gone.
  const panels = () => [".sidebar", ".agent-panel"].filter((panel) => find(panel));
  await userEvent.click(find(".agent-launcher") as HTMLElement);
  await expect.poll(panels).toEqual([".agent-panel"]);
  expect(find(".screen-column")?.offsetWidth).toBeGreaterThan(360);
  await press("Minimize agent");
  await expect.poll(panels).toEqual([".sidebar"]);
  await userEvent.click(find(".agent-launcher") as HTMLElement);
  // The other direction: opening the pages sends the agent's panel away.
  await press("Open pages");
  await expect.poll(panels).toEqual([".sidebar"]);
  close();
});
