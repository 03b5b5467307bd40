import { once } from "node:events";
import { mkdirSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createHttpServer, startServer } from "../start.ts";
import { seedWhenEmpty } from "../testing/seed.ts";
import { startTestServer, type TestServer } from "../testing/serverFixture.ts";
import { startServerProgram } from "../testing/serverProgram.ts";
import { minute } from "./clock.ts";
import { completeSettings, readSettings } from "./settings.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** Sends bytes as they are, for requests that no client library would send. */
function sendRaw(text: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const { port, hostname } = new URL(server.url);
    const socket = connect(Number(port), hostname === "localhost" ? "127.0.0.1" : hostname, () =>
      socket.end(text),
    );
    let answer = "";
    socket.setEncoding("utf8").on("data", (part) => {
      answer += part;
    });
    socket.on("close", () => resolve(answer)).on("error", reject);
  });
}

test.each([
  ["GET", "/api/nothing", undefined, 404],
  ["DELETE", "/api/config", undefined, 404],
  ["POST", "/api/auth/login", "{broken", 400],
  ["POST", "/api/auth/login", "null", 400],
  ["POST", "/api/auth/login", '{"email":{"$gt":""},"password":[]}', 400],
  ["POST", "/api/auth/login", `"${"x".repeat(2 ** 20)}"`, 413],
  ["POST", "/api/teams", "{}", 401],
  ["GET", "/api/teams/%E0%A4%A", undefined, 401],
  ["GET", "/api/invites/%00%ff", undefined, 404],
] as const)("%s %s with %s answers one sentence and %i", async (method, path, body, status) => {
  const answer = await server.nobody.ask(method, path, body, { "Content-Type": "application/x-unknown" });
  expect(answer.status).toBe(status);
  const sentence = expect.stringMatching(/^[A-Z].*\.$/);
  expect(answer.body).toEqual({ error: sentence, message: answer.body.error, code: expect.any(String) });
  expect(answer.headers.get("access-control-allow-origin")).toBe("*");
  expect(answer.headers.get("cache-control")).toBe("no-store");
});

test("requests that are no proper HTTP do not harm the server", async () => {
  expect(await sendRaw("GET /api/config HTTP/1.1\r\nHost: a b\r\n\r\n")).toMatch(
    /^HTTP\/1.1 400 [\s\S]*could not be read/,
  );
  expect(await sendRaw("nonsense\r\n\r\n")).toMatch(/^HTTP\/1.1 400 [\s\S]*could not be read/);
  for (const version of ["1.0", "1.1"]) {
    const answer = await sendRaw(`GET /api/config HTTP/${version}\r\nConnection: close\r\n\r\n`);
    expect(answer).toMatch(/^HTTP\/1.1 200 [\s\S]*Ruvel/);
  }
  expect((await server.nobody.get("/api/config")).body).toEqual({
    appName: "Ruvel",
    version: expect.any(String),
    signupsEnabled: true,
    googleSignIn: false,
    emailEnabled: true,
  });
});

test("requests fail on demand, before or after the work was done", async () => {
  const owner = await server.signIn("owner@seed.test");
  const rename = (name: string) => owner.patch("/api/auth/me", { name });
  const name = async () => (await owner.get("/api/auth/me")).body.user.name;
  const fail = (how: object) =>
    owner.post("/api/test/fail", { method: "PATCH", path: "/api/auth/me", times: 1, ...how });
  await fail({ drop: "before" });
  await expect(rename("Lost")).rejects.toThrow();
  expect(await name()).toBe("Owner");
  await fail({ drop: "after" });
  await expect(rename("Done")).rejects.toThrow();
  expect(await name()).toBe("Done");
  await fail({ status: 503, body: { error: "Away." } });
  expect(await rename("Refused")).toMatchObject({ status: 503, body: { error: "Away." } });
  expect((await rename("Owner")).status).toBe(200);
});

test("the log names routes and people, never secrets", async () => {
  const owner = await server.signIn("owner@seed.test");
  const secret = "s3cret-invitation-token";
  await owner.get(`/api/invites/${secret}?key=${secret}`);
  await owner.post("/api/auth/verify", { token: secret });
  const log = ((await owner.get("/api/test/log")).body.lines as string[]).join("\n");
  expect(log).toContain("GET /api/invites/:token 404");
  expect(log).toMatch(/PATCH|POST \/api\/auth\/verify 400/);
  for (const text of [secret, owner.token, "ruvel-test-1", "owner@seed.test"])
    expect(log).not.toContain(text);
});

test("the log says who guesses passwords, and nothing of devices that keep in step", async () => {
  const owner = await server.signIn("owner@seed.test");
  const sync = `/api/teams/${owner.account.teams[0]?.id}/sync`;
  server.context.log.lines.length = 0;
  expect((await owner.get(sync)).status).toBe(200);
  expect((await server.nobody.get(sync)).status).toBe(401);
  await expect(server.signIn("owner@seed.test", "wrong password")).rejects.toThrow();
  expect(server.context.log.lines.map((line) => line.replace(/^\S+ |\d+ms/g, ""))).toEqual([
    expect.stringMatching(/^GET \/api\/teams\/:teamId\/sync 401 {2}- from \S*127\.0\.0\.1$/),
    expect.stringMatching(/^POST \/api\/auth\/login 403 {2}- from \S*127\.0\.0\.1$/),
  ]);
});

test("a log that nobody takes any more does not stop the server", async () => {
  const dataFolder = join(server.dataFolder, "unheard");
  const { url, program } = await startServerProgram(dataFolder);
  program.stdout?.destroy();
  for (let time = 0; time < 3; time++) expect((await fetch(`${url}/api/nothing`)).status).toBe(404);
  program.kill();
  expect(await once(program, "exit")).toEqual([0, null]);
});

test("small pages are sent whole, whichever came first", async () => {
  for (const [lang, button] of [
    ["en", "Open the app"],
    ["ar", "فتح التطبيق"],
    ["en", "Open the app"],
  ]) {
    const { body, headers } = await server.nobody.get(`/auth/google/done?lang=${lang}`);
    expect(body).toContain(button);
    expect(body).toMatch(/<\/html>\n$/);
    expect(headers.get("content-length")).toBe(String(Buffer.byteLength(body)));
  }
});

test("nobody holds a connection open by never ending the headers", () => {
  // Without a limit for whole requests, Node.js has none for their headers either.
  expect(createHttpServer()).toMatchObject({ requestTimeout: 0, headersTimeout: minute });
});

test("a data folder serves one process, and survives closing", async () => {
  const { dataFolder } = server;
  await expect(startServer({ dataFolder, port: 0, printLog: false })).rejects.toThrow("Another Ruvel server");
  const other = { dataFolder: join(dataFolder, "other"), port: 0, printLog: false, test: true };
  const first = await startServer(other);
  expect(statSync(other.dataFolder).mode & 0o077).toBe(0);
  await seedWhenEmpty(first.context);
  await first.close();
  const second = await startServer({ ...other, restored: true });
  const { counter } = second.context.db.prepare("SELECT counter FROM teams").get() as { counter: number };
  const documents = second.context.db.prepare("SELECT version, seq FROM docs ORDER BY seq").all();
  const config = `${second.url}/api/config`;
  expect((await fetch(config)).status).toBe(200);
  second.context.db.exec("ALTER TABLE users RENAME TO lost");
  expect((await fetch(config)).status).toBe(503);
  await second.close();
  expect(counter).toBe(1_000_004);
  expect(documents).toEqual([1, 2, 3, 4].map((place) => ({ version: 1001, seq: 1_000_000 + place })));
});

test("settings that cannot work stop the start with a sentence", () => {
  expect(() => readSettings({ RUVEL_PORT: "many" })).toThrow("RUVEL_PORT must be a whole number.");
  expect(() => readSettings({ RUVEL_SIGNUPS: "maybe" })).toThrow(
    "RUVEL_SIGNUPS must be one of: open, invite.",
  );
  expect(() => completeSettings({ test: true, host: "0.0.0.0" })).toThrow("RUVEL_TEST");
  for (const publicUrl of ["https://notes.org/ruvel", "https://notes.org?x", "https://", "notes.org"]) {
    expect(() => completeSettings({ publicUrl })).toThrow(/^RUVEL_PUBLIC_URL/);
  }
  expect(completeSettings({ publicUrl: "https://notes.org//" }).publicUrl).toBe("https://notes.org");
});

test("pages, files and everything else have the headers and statuses that browsers need", async () => {
  const web = join(server.dataFolder, "web");
  mkdirSync(join(web, "assets"), { recursive: true });
  mkdirSync(join(web, "guide"));
  writeFileSync(join(web, "index.html"), "<main>start</main>");
  writeFileSync(join(web, "terms.html"), "by {{operator}}");
  writeFileSync(join(web, "guide/index.html"), "guide");
  writeFileSync(join(web, "assets/main-Ab3_x-9Z.js"), "let a;".repeat(1000));
  writeFileSync(join(web, ".hidden"), "secret");
  const site = await startTestServer({ webFolder: web, operator: "A & <b>$&</b>" });
  const { get } = site.nobody;

  for (const path of ["/", "/?invite=x", "/page/abc", "/page/abc/?ws=1", "/oauth/authorize?x=1"]) {
    const { status, body, headers } = await get(path);
    expect([path, status, body]).toEqual([path, 200, "<main>start</main>"]);
    expect(headers.get("content-security-policy")).toContain("script-src 'self' 'wasm-unsafe-eval';");
    expect(headers.get("cache-control")).toBe("no-store");
  }
  expect((await get("/terms")).body).toBe("by A &amp; &lt;b&gt;$&amp;&lt;/b&gt;");
  expect((await get("/guide?q=1")).headers.get("location")).toBe("/guide/?q=1");
  expect((await get("/guide/")).body).toBe("guide");
  const script = await get("/assets/main-Ab3_x-9Z.js?v=2");
  expect(script.body).toHaveLength(6000);
  expect(script.headers.get("cache-control")).toContain("immutable");
  expect(script.headers.get("content-encoding")).toBe("gzip");
  const unchanged = await site.nobody.ask("GET", "/assets/main-Ab3_x-9Z.js", undefined, {
    "If-None-Match": script.headers.get("etag") ?? "",
  });
  expect(unchanged.status).toBe(304);

  const missing = [
    "/index.html",
    "/.hidden",
    "/%2e%2e/ruvel.sqlite",
    "/..%2fruvel.sqlite",
    "/assets/",
    "/nowhere",
    "/download/windows",
    "/.well-known/x",
    "/guide/none.html",
  ];
  for (const path of missing) {
    const { status, body } = await get(path);
    expect([path, status >= 400, String(body).includes("<main")]).toEqual([path, true, false]);
  }
  expect((await get("/api/app/android")).body.code).toBe("not_found");
  expect((await get("/auth/google/done?google=%22%3E%3Cscript%3E")).body).not.toContain("<script>");
  await site.close();
});
