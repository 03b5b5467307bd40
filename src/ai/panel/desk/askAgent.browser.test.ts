/*
 * Checks what sending from the message box does while the agent is still getting ready. openDesk
 * builds a desk over a workspace of one page, answers fetch with a reply that ends at once, and
 * writes a text into the box. The tests start sendAgentMessage without awaiting it, change the
 * desk in that gap, and only then wait for the end.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { AccountContextValue } from "../../../cloud/account/accountContext.ts";
import { testTeam } from "../../../cloud/accountFixture.tsx";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import type { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import { AgentDesk } from "./agentDesk.ts";
import { sendAgentMessage } from "./askAgent.ts";

afterEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
});

/** A desk whose agent answers at once, and what it is asked. */
function openDesk() {
  // A Response body can be read only once, so each call gets a new one.
  const ask = vi.spyOn(window, "fetch").mockImplementation(async () => {
    return new Response('data: {"choices":[{"delta":{"content":"Done"},"finish_reason":"stop"}]}\n\n');
  });
  const account = { config: { agent: {} }, activeTeam: testTeam, api: { token: "signed-in" } };
  const desk = new AgentDesk({
    store: { workspace: workspace([page("home")]), status: {} } as unknown as WorkspaceStore,
    account: account as unknown as AccountContextValue,
    files: null,
    workspaceId: "here",
    currentPage: () => undefined,
    onOpenPage: () => {},
    onOpen: () => {},
    onFirstBuilt: () => {},
    showToast: () => {},
  });
  desk.write("Build a tracker");
  return { desk, ask };
}

test.each<[string, (desk: AgentDesk) => void]>([
  ["the workspace was closed", (desk) => desk.end()],
  ["its chat was deleted", (desk) => desk.deleteChat(desk.state.chatId)],
])("nothing is asked when %s while the agent got ready", async (_when, leave) => {
  const { desk, ask } = openDesk();
  const sending = sendAgentMessage(desk);
  // The sending has only reached its first await here, so the desk changes before canRun is asked
  // a second time.
  leave(desk);
  await sending;
  expect(ask).not.toHaveBeenCalled();
  expect(desk.state.text).toBe("Build a tracker");
});

test("what is written on while a request goes out stays in the message box", async () => {
  const { desk, ask } = openDesk();
  const sending = sendAgentMessage(desk);
  desk.write("Build a tracker for");
  await sending;
  expect(ask).toHaveBeenCalledOnce();
  expect(desk.run().messages.map(({ parts }) => parts[0])).toEqual([
    { type: "text", text: "Build a tracker" },
    { type: "text", text: "Done" },
  ]);
  // The 15 characters of "Build a tracker" are cut from the front of "Build a tracker for", which
  // leaves " for" with its space.
  expect(desk.state.text).toBe(" for");
});
