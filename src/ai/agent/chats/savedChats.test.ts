/*
 * Runs the saved chats, their sync and the notes on deletions against an IndexedDB in memory, with
 * a small fake in place of the server. Each test fills the device through `saveChat`, lets
 * something happen, and reads back which chats are left and what was sent.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { ApiClient } from "../../../api/apiClient.ts";
import { kvTransaction, openKeyValueDb } from "../../../store/device/keyValueDatabase.ts";
import type { AgentChat } from "../agentRecords.ts";
import { noSpend } from "../agentSpend.ts";
import { deleteRemoteChat, scheduleChatUpload, syncAgentChats } from "./chatSync.ts";
import type { ServerChat } from "./mergeChatLists.ts";
import { readSavedChats, removeSavedChat, saveChat } from "./savedChats.ts";

const chat = (id: string, updated: number, more: Partial<AgentChat> = {}): AgentChat => ({
  id,
  title: id,
  workspace: "Notes",
  workspaceId: "here",
  updated,
  messages: [{ role: "user", parts: [{ type: "text", text: id }] }],
  spent: noSpend,
  ...more,
});
const idsOf = async (userId: string) => (await readSavedChats(userId)).map(({ id }) => id).join(" ");
const belongs = ({ workspaceId }: AgentChat) => workspaceId === "here";

// Clears the database only. The set of deleted ids in savedChats.ts lasts through the whole file,
// so a chat id removed in one test stays hidden in later ones.
beforeEach(async () => {
  const db = await openKeyValueDb();
  if (db) await kvTransaction(db, "readwrite", (store) => store.clear());
});

/** A server that holds these chats, and what it is sent. */
function serverWith(chats: ServerChat[]) {
  const sent: string[] = [];
  const api = {
    get: async () => ({ chats }),
    put: async (path: string, body: { updated: number }) => void sent.push(`put ${path} ${body.updated}`),
    del: async (path: string) => void sent.push(`delete ${path}`),
  };
  return { sent, link: { api: api as unknown as ApiClient, teamId: "t" } };
}

test("the 40 newest chats stay, each person's for themselves, with long results shortened", async () => {
  // The 41st chat pushes out c1, and the long one below pushes out c2, which leaves c3 as the
  // oldest of 40.
  for (let place = 1; place <= 41; place++) await saveChat("ada", chat(`c${place}`, place));
  const content = "a".repeat(4500);
  const long = chat("long", 50, {
    messages: [{ role: "user", parts: [{ type: "tool_result", id: "1", content }] }],
  });
  const kept = await saveChat("ada", long);
  expect(kept.messages[0]?.parts[0]).toMatchObject({
    content: expect.stringMatching(/^a{4000}… \(cut: 500 /),
  });
  const chats = await readSavedChats("ada");
  expect(chats).toHaveLength(40);
  expect([chats[0], chats.at(-1)?.id]).toEqual([kept, "c3"]);
  expect(await idsOf("")).toBe("");
  expect(await idsOf("ben")).toBe("");
});

test("of each chat the newer copy counts, and what others deleted goes unless it was changed since", async () => {
  for (const [id, updated] of [
    ["old", 1],
    ["new", 9],
    ["gone", 5],
    ["kept", 6],
    ["mine", 2],
  ] as const)
    await saveChat("ada", chat(id, updated));
  await saveChat("ada", chat("elsewhere", 3, { workspaceId: "there" }));
  // The server's `updated` decides, not the one inside `data`: "old" carries 0 there but is listed
  // with 4, which beats the local 1. "broken" has no messages and is dropped before merging;
  // otherwise its 99 would put it first.
  const { sent, link } = serverWith([
    { id: "old", updated: 4, deleted: false, data: chat("old", 0, { title: "newer" }) },
    { id: "new", updated: 8, deleted: false, data: chat("new", 8) },
    { id: "gone", updated: 5, deleted: true },
    { id: "kept", updated: 5, deleted: true },
    { id: "theirs", updated: 7, deleted: false, data: chat("theirs", 7) },
    { id: "elsewhere", updated: 99, deleted: true },
    { id: "broken", updated: 99, deleted: false, data: {} as AgentChat },
  ]);
  await syncAgentChats("ada", link, belongs);
  // "gone" was deleted at 5 and last changed at 5, so it goes; "kept" was changed at 6, after its
  // deletion at 5, and stays. "elsewhere" fails `belongs`, so the server's deletion doesn't touch
  // it.
  expect(await idsOf("ada")).toBe("new theirs kept old elsewhere mine");
  expect((await readSavedChats("ada"))[3]).toMatchObject({ title: "newer", updated: 4 });
  // Sent is what is newer here than on the server: 9 against 8, 6 against 5, and "mine", which the
  // server doesn't list.
  expect(sent.map((line) => line.replace(/.*chats\//, ""))).toEqual(["new 9", "kept 6", "mine 2"]);
});

test("a burst of changes is one upload, and a deleted chat neither comes back nor goes out", async () => {
  const { sent, link } = serverWith([]);
  // Only the timeout functions are faked, as the upload delay rests on them; everything else keeps
  // running for real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    for (const updated of [1, 2, 3]) scheduleChatUpload(link, chat("busy", updated));
    scheduleChatUpload(link, chat("deleted", 1));
    await removeSavedChat("ada", "deleted");
    await deleteRemoteChat("ada", link, "deleted");
    // `saveChat` still answers with the chat although it stores nothing for a deleted id, and the
    // scheduling then returns early.
    scheduleChatUpload(link, await saveChat("ada", chat("deleted", 2)));
    await vi.advanceTimersByTimeAsync(2000);
  } finally {
    vi.useRealTimers();
  }
  // The deletion goes out at once, the upload only when its timer ends, and just the last of the
  // three versions is sent.
  expect(sent).toEqual(["delete /api/teams/t/agent/chats/deleted", "put /api/teams/t/agent/chats/busy 3"]);
  expect(await idsOf("ada")).toBe("");
});

test("a chat that was deleted without a connection stays away, and the server hears of it later", async () => {
  await saveChat("ada", chat("private", 1));
  await removeSavedChat("ada", "private");
  const away = serverWith([]);
  // The failure is swallowed, but the deletion was noted beforehand, and that note is what the
  // next sync works from.
  away.link.api.del = () => Promise.reject(new Error("offline"));
  await deleteRemoteChat("ada", away.link, "private");

  const old: ServerChat = { id: "private", updated: 1, deleted: false, data: chat("private", 1) };
  const { sent, link } = serverWith([old]);
  await syncAgentChats("ada", link, belongs);
  expect(await idsOf("ada")).toBe("");
  expect(sent).toEqual(["delete /api/teams/t/agent/chats/private"]);

  // Another device went on with it since.
  const updated = Date.now() + 1000;
  // This copy is newer than the noted deletion, so the note is dropped and the chat is taken in.
  // Storing it also takes its id off the deleted set, without which it would stay hidden.
  await syncAgentChats("ada", serverWith([{ ...old, updated }]).link, belongs);
  expect(await idsOf("ada")).toBe("private");
});

test("when the device is full the oldest chats make room", async () => {
  for (const [id, updated] of [
    ["a", 1],
    ["b", 2],
    ["c", 3],
  ] as const)
    await saveChat("ada", chat(id, updated));
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  // Only the first `put` fails. `saveChat` then deletes "a", the oldest, and its second try goes
  // through.
  put.mockImplementationOnce(() => {
    throw new DOMException("Full", "QuotaExceededError");
  });
  await saveChat("ada", chat("d", 4));
  put.mockRestore();
  expect(await idsOf("ada")).toBe("d c b");
});
