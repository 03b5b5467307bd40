import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";

const webFolder = mkdtempSync(join(tmpdir(), "ruvel-web-"));
let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let server: TeamServer;
beforeAll(async () => {
  mkdirSync(join(webFolder, "guide"));
  writeFileSync(join(webFolder, "guide/sync.html"), "<title>Notes on every device · Ruvel guide</title>");
  upstream = await startFakeUpstream();
  const model = { buildModel: "large", editModel: "small", polishModel: "small", polishLongModel: "small" };
  const ai = { url: `${upstream.url}/v1`, key: "key", search: null, monthlyTokens: 1e9, ...model };
  server = await startTeamServer({ ai, supportChat: true, webFolder });
});
afterAll(async () => {
  await server.stop();
  await upstream.close();
  rmSync(webFolder, { recursive: true });
});

const script = (reply: object) =>
  fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(reply) });
const chat = (messages: string[], chatId: string | null = null) =>
  server.ask("viewer", "POST", "/api/support/chat", {
    messages: messages.map((content, index) => ({ role: index % 2 ? "assistant" : "user", content })),
    chatId,
    appVersion: "1",
  });

test("the assistant answers, knows the help pages, and hands over what was said", async () => {
  await script({ text: "Turn on sync." });
  const first = await chat(["My phone is empty"]);
  expect(first.body).toEqual({ chatId: expect.any(String), reply: "Turn on sync.", handoff: false });
  const asked = JSON.parse(upstream.requests.at(-1)?.body ?? "");
  expect(asked.messages[0].content).toContain(`Notes on every device: ${server.url}/guide/sync.html`);

  await script({ text: "A person can help you. [person]" });
  const { chatId } = first.body;
  const second = await chat(["My phone is empty", "Turn on sync.", "It is on"], chatId);
  expect(second.body).toEqual({ chatId, reply: "A person can help you.", handoff: true });

  const hand = (person: "viewer" | "member", message = "") =>
    server.ask(person, "POST", "/api/support", { kind: "support", subject: "My phone", chatId, message });
  const { id } = (await hand("viewer")).body.ticket;
  expect((await hand("viewer")).body.ticket.id).toBe(id);
  const { messages } = (await server.ask("viewer", "GET", `/api/support/tickets/${id}`)).body.ticket;
  expect(messages.map(({ author, body }: { author: string; body: string }) => `${author}: ${body}`)).toEqual([
    "customer: My phone is empty",
    "assistant: Turn on sync.",
    "customer: It is on",
    "assistant: A person can help you.",
  ]);
  expect((await hand("member")).status).toBe(400);
});

test("a question outlives an answer that fails", async () => {
  await script({ status: 500 });
  const { status, body } = await chat(["Where are my notes?"]);
  expect([status, body.code]).toEqual([502, "ai_failed"]);
  const ticket = { kind: "support", chatId: body.chatId, message: "" };
  expect((await server.ask("viewer", "POST", "/api/support", ticket)).status).toBe(200);
});

test("whoever can have no more answers of the model is sent to the form", async () => {
  const { db } = server.context;
  const refusal = async () => (await chat(["Write me a novel"])).body.code;
  db.exec("UPDATE users SET email_verified = 0 WHERE id = 'usr_viewer'");
  expect(await refusal()).toBe("support_chat_off");
  db.exec("UPDATE users SET email_verified = 1; UPDATE ai_usage SET tokens = 1000000000");
  expect(await refusal()).toBe("support_chat_off");
});
