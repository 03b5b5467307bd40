import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";
import { readTurns } from "./meetingTurns.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let server: TeamServer;
beforeAll(async () => {
  upstream = await startFakeUpstream();
  const url = `${upstream.url}/v1`;
  server = await startTeamServer({
    speech: { url, key: "speech-key", model: "listener" },
    ai: {
      url,
      key: "ai-key",
      buildModel: "large",
      editModel: "small",
      search: null,
      monthlyTokens: Number.POSITIVE_INFINITY,
      polishModel: "polisher",
      polishLongModel: "long-polisher",
    },
  });
});
afterAll(async () => {
  await server.stop();
  await upstream.close();
});
beforeEach(() => {
  upstream.requests.length = 0;
});

const script = (...replies: object[]) =>
  fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(replies) });
const speak = async (path: string, audio: string | Uint8Array<ArrayBuffer>, type = "audio/ogg") => {
  const answer = await fetch(server.addressOf(path), {
    method: "POST",
    headers: { Authorization: `Bearer ${server.tokens.member}`, "Content-Type": type },
    body: audio,
  });
  return { status: answer.status, body: await answer.json() };
};

test("a recording is written out and leaves nothing behind", async () => {
  await script({ from: "speech", text: " Hello there " });
  const { body } = await speak("voice/transcribe?language=ar", "the sound of a voice");
  expect(body).toEqual({ text: "Hello there" });
  const [request] = upstream.requests;
  expect(request?.headers.authorization).toBe("Bearer speech-key");
  expect(request?.body).toContain('name="model"\r\n\r\nlistener');
  expect(request?.body).toContain('name="language"\r\n\r\nar');
  expect(request?.body).toMatch(
    /filename="voice.ogg"\r\nContent-Type: audio\/ogg\r\n\r\nthe sound of a voice\r\n--/,
  );
  expect((await speak("voice/transcribe", "")).body).toEqual({ text: "" });

  await script({ from: "speech", status: 500, text: "speech-key is broken" });
  const failed = await speak("voice/transcribe", "sound");
  expect([failed.status, failed.body.code]).toEqual([502, "voice_failed"]);
  expect(readdirSync(join(server.dataFolder, "tmp"))).toEqual([]);
});

test("recordings count towards the month of Ruvel AI", async () => {
  const { db } = server.context;
  db.exec("DELETE FROM ai_usage");
  await speak("voice/transcribe", "x".repeat(100_000));
  expect(db.prepare("SELECT tokens FROM ai_usage").all()).toEqual([{ tokens: 1000 }]);
});

test("a long recording goes through whole", async () => {
  const audio = new Uint8Array(5 * 1024 * 1024).fill(65);
  expect((await speak("voice/transcribe", audio)).body.text).toMatch(/milk/);
  expect(upstream.requests[0]?.body.match(/A{5242880}/)).not.toBeNull();
});

test("a meeting has turns: of the service, else of the model, else one", async () => {
  const turns = [
    { speaker: "A", text: "Shall we start?" },
    { speaker: "A", text: "Yes." },
    { speaker: "B", text: "Let us." },
  ];
  const text = "Shall we start? Yes. Let us.";
  await script({ from: "speech", text, turns });
  expect((await speak("voice/meeting?seconds=60", "sound")).body.turns).toEqual([
    { speaker: "A", text: "Shall we start? Yes." },
    { speaker: "B", text: "Let us." },
  ]);
  await script({ from: "speech", text }, { text: "Speaker 1: Shall we start?\nSpeaker 2: Yes. Let us." });
  expect((await speak("voice/meeting?seconds=2000", "sound")).body.turns).toEqual([
    { speaker: "Speaker 1", text: "Shall we start?" },
    { speaker: "Speaker 2", text: "Yes. Let us." },
  ]);
  expect(JSON.parse(upstream.requests.at(-1)?.body ?? "").model).toBe("long-polisher");
  for (const answer of [{ text: "Speaker 1: Shall we begin?" }, { status: 500 }]) {
    await script({ from: "speech", text }, answer);
    const whole = [{ speaker: "Speaker 1", text }];
    expect((await speak("voice/meeting?seconds=60", "sound")).body.turns).toEqual(whole);
  }
  await script({ from: "speech", text: "" });
  expect((await speak("voice/meeting?seconds=60", "sound")).body.turns).toEqual([]);
});

test("turns count only when every word is still there", () => {
  expect(readTurns("**Speaker 1:** Hi, Ann.\nand more\n\nSpeaker 2: Hi!", "hi ann and more hi")).toEqual([
    { speaker: "Speaker 1", text: "Hi, Ann. and more" },
    { speaker: "Speaker 2", text: "Hi!" },
  ]);
  expect(readTurns("Speaker 1: مرحبا بكم", "مرحبا بكم جميعا")).toBeNull();
  expect(readTurns("No speakers here", "No speakers here")).toBeNull();
});

test("a dictation is tidied by the model for its length", async () => {
  await script({ text: "# Plan\n\n- [ ] Buy milk" });
  const polish = (seconds: number, person: "member" | "viewer" = "member") =>
    server.ask(person, "POST", "voice/polish", { text: "um plan buy milk", seconds });
  expect((await polish(30)).body.text).toBe("# Plan\n\n- [ ] Buy milk");
  expect((await polish(1200)).body.text).toBe("um plan buy milk");
  expect(upstream.requests.slice(-2).map(({ body }) => JSON.parse(body).model)).toEqual([
    "polisher",
    "long-polisher",
  ]);
  expect((await polish(30, "viewer")).body.code).toBe("view_only");

  const plain = await startTeamServer();
  for (const [path, body] of [
    ["voice/transcribe", "sound"],
    ["voice/polish", { text: "x" }],
  ] as const) {
    const answer = await plain.ask("member", "POST", path, body);
    expect([answer.status, answer.body.code]).toEqual([400, "voice_off"]);
  }
  await plain.stop();
});
