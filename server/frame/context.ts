import type { HttpBindings } from "@hono/node-server";
import type { Database } from "better-sqlite3";
import type { Context, Hono } from "hono";
import type { Id } from "../../src/api/contract/records.ts";
import type { ChangeRelay } from "./changeRelay.ts";
import type { Clock } from "./clock.ts";
import type { DiskSpace } from "./diskSpace.ts";
import type { Jobs } from "./jobs.ts";
import type { Mails } from "./mails.ts";
import type { Relays } from "./relays.ts";
import type { ServerKey } from "./secrets.ts";
import type { ServerLog } from "./serverLog.ts";
import type { Settings } from "./settings.ts";
import type { Share, SharedRoom } from "./sharedRoom.ts";
import type { Streams } from "./streams.ts";
import type { Throttles } from "./throttles.ts";

/** What every room works with. */
export interface ServerContext {
  /** `publicUrl` is always filled in here. */
  settings: Settings;
  /** From package.json. */
  version: string;
  db: Database;
  clock: Clock;
  jobs: Jobs;
  throttles: Throttles;
  streams: Streams;
  changes: ChangeRelay;
  relays: Relays;
  mails: Mails;
  serverKey: ServerKey;
  log: ServerLog;
  disk: DiskSpace;
  /** What requests hold in memory: bodies under way, and long answers that are still being fetched. */
  memory: SharedRoom;
  /** What uploads have on the disk before they are part of a workspace. */
  uploads: SharedRoom;
  /** What people leave outside workspaces: copies behind template links, and what they send to support. */
  copies: SharedRoom;
}

interface RequestValues {
  /** Names the asking person in the log. */
  userId?: Id;
  /** Throws when the person has lost the right that they had when the request began. */
  checkAgain?: () => void;
  /** Given back when the answer has gone out. */
  memory: Share;
}

export type AppEnv = { Bindings: HttpBindings; Variables: RequestValues };
export type App = Hono<AppEnv>;
export type Request = Context<AppEnv>;

/** A part of the server that answers requests of its own. */
export interface Room {
  addRoutes(app: App, server: ServerContext): void;
  /** Deletes what has had its time. Runs every hour, once the clock has proved right. */
  cleanUp?(server: ServerContext): void | Promise<void>;
}
