import { randomBytes, randomInt, randomUUID, timingSafeEqual } from "node:crypto";
import { mkdir, readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { join } from "node:path";
import type { McpStatus } from "../../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import type { Host, HostRoom, HostWindow, McpOperations } from "../hostOperations.ts";
import { writeWhole } from "../writeWhole.ts";
import { bridgeScript } from "./bridgeScript.ts";

/**
 * In bytes: 16,777,216. A body of exactly this length still passes.
 */
const largestRequest = 16 * 1024 * 1024;
const notOpen = "Open Ruvel and sign in, then try again.";
const tooLate = "Ruvel did not answer in time. Try again.";

interface Settings {
  enabled: boolean;
  token: string;
  /** Chosen once and kept: people paste the address into other apps. */
  port: number;
}

const newToken = () => randomBytes(32).toString("base64url");

/**
 * `timingSafeEqual` throws when the lengths differ, so they are compared first.
 */
function isSame(given: string, token: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(token)];
  return one.length === other.length && timingSafeEqual(one, other);
}

/** The body of a request; null when it is too long. */
async function readBody(request: IncomingMessage): Promise<string | null> {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of request as AsyncIterable<Buffer>) {
    length += part.length;
    // The rest is read, too, or the other side would never see the answer.
    if (length <= largestRequest) parts.push(part);
  }
  // Decoded only once it is joined: a character of several bytes may be split between two parts.
  return length > largestRequest ? null : Buffer.concat(parts).toString("utf8");
}

/**
 * The answer must carry the id of its request, or an app cannot match the two. Broken JSON, a bare
 * `null` and a list all give the id null.
 */
function failureFor(body: string, message: string): string {
  let id: unknown = null;
  try {
    id = (JSON.parse(body) as { id?: unknown } | null)?.id ?? null;
  } catch {
    // What is no JSON has no id.
  }
  return JSON.stringify({ jsonrpc: "2.0", id, error: { code: -32000, message } });
}

/** The port by which AI apps on this computer reach the notes. It is open only while somebody has switched it on. */
export async function openMcp(
  { folder: dataFolder, log }: Host,
  wait = 30_000,
): Promise<HostRoom<McpOperations>> {
  const folder = join(dataFolder, "mcp");
  const settingsPath = join(folder, "settings.json");
  const bridge = join(folder, "bridge.mjs");
  // A missing or unreadable file gives a closed port and fresh values, which reach the disk only
  // with the first `change`. The upper bound is exclusive, so the port lies between 20000 and
  // 31999.
  let settings: Settings = await readFile(settingsPath, "utf8")
    .then(JSON.parse)
    .catch(() => ({ enabled: false, token: newToken(), port: randomInt(20_000, 32_000) }));
  const ready = new Set<HostWindow>();
  const waiting = new Map<string, { window: HostWindow; answer(text: string | null): void }>();
  let server: Server | null = null;
  let problem: string | undefined;

  const urlOf = () => `http://127.0.0.1:${settings.port}/mcp`;

  function askWindow(body: string): Promise<string> {
    // The window with the highest `frontAt` gets the request, and no other one is tried if it
    // fails to answer.
    const [window] = [...ready].sort((a, b) => b.frontAt - a.frontAt);
    if (!window) return Promise.resolve(failureFor(body, notOpen));
    const requestId = randomUUID();
    return new Promise((resolve) => {
      // An answer, the timeout and the closing of the window all end here. Each clears what the
      // others left, so neither timer nor listener outlives the request.
      const answer = (text: string | null) => {
        clearTimeout(timer);
        waiting.delete(requestId);
        window.closed.removeEventListener("abort", giveUp);
        resolve(text ?? failureFor(body, tooLate));
      };
      const giveUp = () => answer(null);
      const timer = setTimeout(giveUp, wait);
      window.closed.addEventListener("abort", giveUp);
      // Entered before the window is told, so that even an immediate `respond` finds it.
      waiting.set(requestId, { window, answer });
      window.tell("mcpRequest", requestId, body);
    });
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const end = (status: number, text = "") => void response.writeHead(status).end(text);
    const { host, origin, authorization = "" } = request.headers;
    // A web page that somebody visits must not get in, whatever name it gives this computer.
    const isLocal = host === `127.0.0.1:${settings.port}` || host === `localhost:${settings.port}`;
    if (!isLocal || origin !== undefined) return end(403);
    if (!isSame(authorization, `Bearer ${settings.token}`)) return end(401);
    if (request.url !== "/mcp") return end(404);
    if (request.method !== "POST") return end(405);
    const body = await readBody(request);
    if (body === null) return end(413);
    const text = await askWindow(body);
    // An empty text is an answer as well, not a timeout: the window has nothing to say, as for a
    // JSON-RPC notification.
    if (text === "") return end(202);
    response.setHeader("Content-Type", "application/json");
    end(200, text);
  }

  async function listen(): Promise<void> {
    const next = createServer((request, response) => {
      handle(request, response).catch((error) => {
        log("a request of an AI app", error);
        // The head may have been sent already, so another status could come too late.
        response.destroy();
      });
    });
    // A taken port resolves with its message instead of rejecting, so the program starts all the
    // same and `status` can show the problem.
    problem = await new Promise<string | undefined>((resolve) => {
      next.once("error", (error) => {
        log("the port for AI apps", error);
        resolve(desktopFailures.takenPort.message);
      });
      next.listen(settings.port, "127.0.0.1", () => resolve(undefined));
    });
    server = problem ? null : next;
  }

  function close(): void {
    server?.close();
    // `close` by itself takes no new connections but lets busy ones go on.
    server?.closeAllConnections();
    server = null;
    problem = undefined;
  }

  async function change(changes: Partial<Settings>): Promise<void> {
    settings = { ...settings, ...changes };
    await mkdir(folder, { recursive: true, mode: 0o700 });
    await writeWhole(settingsPath, JSON.stringify(settings));
    // The script contains the address, so it is written anew with the settings.
    await writeWhole(bridge, bridgeScript(urlOf(), notOpen));
  }

  const status = (): McpStatus => ({
    enabled: settings.enabled,
    running: server !== null,
    ...(problem !== undefined && { error: problem }),
    token: settings.token,
    command: process.execPath,
    bridge,
    url: urlOf(),
  });

  if (settings.enabled) await listen();
  return {
    connect: (window) => {
      window.closed.addEventListener("abort", () => ready.delete(window));
      return {
        status: async () => status(),
        async setEnabled(enabled) {
          // Anything but a real `true` switches it off.
          await change({ enabled: enabled === true });
          if (!settings.enabled) close();
          else if (!server) await listen();
          return status();
        },
        async newToken() {
          await change({ token: newToken() });
          return status();
        },
        async respond(requestId, text) {
          const request = waiting.get(requestId);
          // Only the window that was asked may answer. An id that has timed out is no longer in
          // the map and is ignored.
          if (request?.window === window) request.answer(String(text));
        },
        async setReady(isReady) {
          if (isReady) ready.add(window);
          else ready.delete(window);
        },
      };
    },
    end: async () => close(),
  };
}
