/*
 * Starts a real server in a temporary folder and gives tests the means to talk to it over HTTP.
 * `startTestServer` seeds the accounts and returns the server with helpers for signing in,
 * resetting, moving the clock and reading mails. They all go through `TestClient`, whose `ask`
 * does the one fetch behind every method. Call `close` at the end, or the server and its folder
 * stay.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { SignIn } from "../../src/api/contract/records.ts";
import { spokenForm } from "../../src/api/contract/spokenForm.ts";
import type { SentMail } from "../frame/mails.ts";
import type { Settings } from "../frame/settings.ts";
import { startServer } from "../start.ts";
import { seedPassword, seedWhenEmpty } from "./seed.ts";

export interface TestAnswer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every form.
  body: any;
  headers: Headers;
}

/** Whoever keeps notes in step names the form of what it sends. */
export function withForm(path: string): string {
  // Only paths that end in /sync, before any query, are changed, and a form already named is kept.
  // A path ending in /sync?since=3 gets &form= added, one without a query ?form=.
  if (!/\/sync(\?|$)/.test(path) || path.includes("form=")) return path;
  return `${path}${path.includes("?") ? "&" : "?"}form=${spokenForm}`;
}

/** Asks a server as one person; without a token as nobody. */
export class TestClient {
  readonly url: string;
  readonly token: string;

  constructor(url: string, token = "") {
    this.url = url;
    this.token = token;
  }

  /** Bytes and texts go as they are, anything else as JSON. */
  async ask(
    method: string,
    path: string,
    body?: unknown,
    headers: Record<string, string> = {},
  ): Promise<TestAnswer> {
    const isRaw = typeof body === "string" || body instanceof Uint8Array;
    // Redirects are not followed, so a test can look at the redirect itself. The caller's headers
    // are spread last and replace a default of the same name.
    const answer = await fetch(this.url + withForm(path), {
      method,
      redirect: "manual",
      headers: {
        ...(this.token ? { Authorization: `Bearer ${this.token}` } : {}),
        ...(isRaw ? {} : { "Content-Type": "application/json" }),
        ...headers,
      },
      ...(body === undefined ? {} : { body: isRaw ? (body as BodyInit) : JSON.stringify(body) }),
    });
    // Read as text first, since not every answer is JSON; the content type decides whether it is
    // parsed.
    const text = await answer.text();
    const isJson = answer.headers.get("content-type")?.includes("json");
    return { status: answer.status, body: isJson ? JSON.parse(text) : text, headers: answer.headers };
  }

  get = (path: string) => this.ask("GET", path);
  /**
   * Without a body this sends an empty JSON object, whereas `delete` sends none.
   */
  post = (path: string, body: unknown = {}) => this.ask("POST", path, body);
  patch = (path: string, body: unknown) => this.ask("PATCH", path, body);
  put = (path: string, body: unknown) => this.ask("PUT", path, body);
  delete = (path: string, body?: unknown) => this.ask("DELETE", path, body);
}

/** A server of its own for one test file, with the seeded accounts and a folder for mails. */
export async function startTestServer(settings: Partial<Settings> = {}) {
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-server-"));
  // Port 0 lets the system pick a free port, so test files can run side by side.
  const server = await startServer({
    port: 0,
    dataFolder,
    mail: "folder",
    test: true,
    printLog: false,
    ...settings,
  });
  await seedWhenEmpty(server.context);
  const nobody = new TestClient(server.url);

  const signIn = async (
    email: string,
    password = seedPassword,
  ): Promise<TestClient & { account: SignIn }> => {
    const { status, body } = await nobody.post("/api/auth/login", { email, password });
    // Fails here with the server's code, before a client without a valid token confuses a later
    // step.
    if (status !== 200) throw new Error(`${email} could not sign in: ${body.code}`);
    return Object.assign(new TestClient(server.url, body.token), { account: body as SignIn });
  };

  return {
    ...server,
    dataFolder,
    nobody,
    signIn,
    reset: () => nobody.post("/api/test/reset", { seed: true }),
    advance: (advance: number) => nobody.post("/api/test/clock", { advance }),
    /** The mails to an address, oldest first. */
    mailsTo: async (to: string): Promise<SentMail[]> =>
      (await nobody.get(`/api/test/mails?to=${encodeURIComponent(to)}`)).body.mails,
    async close() {
      // The server stops before its folder is removed, as it may still be using the files. This
      // `close` replaces the one spread in from `server`.
      await server.close();
      rmSync(dataFolder, { recursive: true, force: true });
    },
  };
}

export type TestServer = Awaited<ReturnType<typeof startTestServer>>;
