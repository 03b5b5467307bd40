import { once } from "node:events";
import { existsSync, mkdirSync, readFileSync, rmSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { bodyLimits } from "../src/api/contract/limits.ts";
import { buildApp } from "./app.ts";
import { failureAnswer } from "./frame/apiError.ts";
import { ChangeRelay } from "./frame/changeRelay.ts";
import { Clock, minute, second } from "./frame/clock.ts";
import type { ServerContext } from "./frame/context.ts";
import { letFileShrink, lockDataFolder, openDatabase, startCheckpoints } from "./frame/database.ts";
import { DiskSpace } from "./frame/diskSpace.ts";
import { answerPreflight, answerUnreadable, setCommonHeaders } from "./frame/headers.ts";
import { watchIdleConnections } from "./frame/idleConnections.ts";
import { Jobs } from "./frame/jobs.ts";
import { Mails } from "./frame/mails.ts";
import { Relays } from "./frame/relays.ts";
import { ServerKey } from "./frame/secrets.ts";
import { ServerLog } from "./frame/serverLog.ts";
import { completeSettings, type Settings } from "./frame/settings.ts";
import { SharedRoom } from "./frame/sharedRoom.ts";
import { Streams } from "./frame/streams.ts";
import { Throttles } from "./frame/throttles.ts";
import { renewAfterRestoring } from "./teams/renumbering.ts";

export interface RunningServer {
  /** Address that people use. */
  url: string;
  /** For tests that look behind the answers. */
  context: ServerContext;
  /** Ends the streams, finishes running requests and closes the database. */
  close(): Promise<void>;
}

const mebibyte = 1024 * 1024;
const hiddenProxy =
  "Requests carry X-Forwarded-For while RUVEL_TRUST_PROXY is off. If they come through a proxy, turn it on: " +
  "until then everybody counts as one client, and one person's wrong passwords shut out all.";
const longestGoodbye = 10 * second;

function readVersion(): string {
  const text = readFileSync(join(import.meta.dirname, "../package.json"), "utf8");
  return (JSON.parse(text) as { version: string }).version;
}

function openContext(settings: Settings): ServerContext {
  const uploads = join(settings.dataFolder, "tmp");
  rmSync(uploads, { recursive: true, force: true });
  mkdirSync(uploads);
  const log = new ServerLog({ print: settings.printLog, keep: settings.test });
  const clock = new Clock();
  const streams = new Streams();
  const disk = new DiskSpace(settings.dataFolder, log);
  // The key is made at the first start, after the database.
  const mustExist = existsSync(join(settings.dataFolder, "server.key"));
  const db = openDatabase(join(settings.dataFolder, "ruvel.sqlite"), { mustExist });
  disk.reckonWith(db);
  const serverKey = new ServerKey(settings.dataFolder);
  return {
    settings,
    version: readVersion(),
    db,
    clock,
    jobs: new Jobs(clock, log),
    throttles: new Throttles(clock),
    streams,
    changes: new ChangeRelay(streams),
    relays: new Relays(),
    mails: new Mails(settings, db, clock, serverKey, log),
    serverKey,
    log,
    disk,
    memory: new SharedRoom({ one: 128 * mebibyte, all: 512 * mebibyte }, "busy"),
    uploads: new SharedRoom({ one: 4 * bodyLimits.attachment, all: 16 * bodyLimits.attachment }, "slow_down"),
    copies: new SharedRoom({ one: 256 * mebibyte, all: 16 * 1024 * mebibyte }, "copies_full"),
  };
}

/** Starts a server; what is not given has its default. */
export async function startServer(given: Partial<Settings> = {}): Promise<RunningServer> {
  const settings = completeSettings(given);
  const unlock = lockDataFolder(settings.dataFolder);
  let context: ServerContext | null = null;
  try {
    context = openContext(settings);
    letFileShrink(context.db, context.log);
    if (settings.restored) renewAfterRestoring(context.db);
    const http = await listen(context);
    context.jobs.start();
    const endCheckpoints = startCheckpoints(context.db, context.log);
    const close = closeOnce(http, context, async () => {
      await endCheckpoints();
      context?.db.close();
      unlock();
    });
    return { url: settings.publicUrl, context, close };
  } catch (error) {
    context?.db.close();
    unlock();
    throw error;
  }
}

/**
 * Uploads and streams last long, so only silence ends a connection. Headers have a limit of their own, or
 * anybody could hold connections open for ever with a letter now and then.
 */
export function createHttpServer(): Server {
  // Health checks often name no host, and no answer depends on it.
  const http = createServer({
    requestTimeout: 0,
    headersTimeout: minute,
    requireHostHeader: false,
    // Longer than proxies keep theirs: whoever closes first must not be asked just then.
    keepAliveTimeout: 75 * second,
  });
  http.setTimeout(minute);
  return http;
}

async function listen(context: ServerContext): Promise<Server> {
  const { settings, log } = context;
  const http = createHttpServer();
  http.listen(settings.port, settings.host);
  await once(http, "listening");
  const { port } = http.address() as AddressInfo;
  settings.publicUrl ||= `http://localhost:${port}`;
  settings.sitesUrl ||= settings.publicUrl;
  const answer = getRequestListener(buildApp(context).fetch, {
    hostname: "localhost",
    errorHandler: () => failureAnswer("bad_request"),
  });
  let isProxyKnown = settings.trustProxy;
  http.on("request", (incoming, outgoing) => {
    if (!isProxyKnown && incoming.headers["x-forwarded-for"]) {
      isProxyKnown = true;
      log.write(hiddenProxy);
    }
    setCommonHeaders(incoming, outgoing);
    if (incoming.method === "OPTIONS") answerPreflight(outgoing);
    else void answer(incoming, outgoing);
  });
  http.on("clientError", (_, socket) => answerUnreadable(socket));
  return http;
}

function closeOnce(http: Server, context: ServerContext, release: () => Promise<void>): () => Promise<void> {
  let closing: Promise<void> | null = null;
  const closeIdle = watchIdleConnections(http);
  const close = async () => {
    const closed = once(http, "close");
    http.close();
    for (const connection of context.streams.all()) connection.end();
    context.relays.end();
    // They become idle with the last answer on them.
    const closing = setInterval(closeIdle, 50);
    const timer = setTimeout(() => http.closeAllConnections(), longestGoodbye);
    await closed;
    clearInterval(closing);
    clearTimeout(timer);
    await context.jobs.stop();
    await release();
  };
  return () => {
    closing ??= close();
    return closing;
  };
}
