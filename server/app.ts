/*
 * The server is made of rooms; each answers its own addresses. To add one:
 *
 * 1. Make a folder server/<room>/ whose main file exports a `Room` (frame/context.ts): `addRoutes` puts
 *    its addresses on the app, `cleanUp` deletes hourly what has had its time.
 * 2. Add it to `rooms` below. Tables come with the next numbered file in server/migrations/.
 * 3. A route first asks who is there (`requirePerson`, accounts/sessions.ts) and what they may do
 *    (`requireMember`, teams/rights.ts), then reads the body (`readJson`, frame/requests.ts), changes the
 *    database in one transaction, sends events (`server.streams`; `server.changes` for documents) and answers JSON.
 * 4. While one request computes, all others wait. What can take longer than some milliseconds pauses between
 *    its steps (`inTurns`, frame/turns.ts; `deleteInTurns`, frame/rowsInTurns.ts) and ends once nobody waits
 *    for it (`isGone`, frame/requests.ts), and documents stay the text they came as (`JsonText`,
 *    frame/json/outerJson.ts). What JSON grows to counts towards what a request keeps in memory, and so do
 *    answers: `readJson` and `request.json` see to it, `holdValues` and `holdMemory` where more is read or
 *    made.
 * 5. Who waits for a service outside lets `server.relays` begin that (frame/relays.ts): the request may then be
 *    quiet for long, and the call ends with it. Apps outside are asked who they are by `requireApp`
 *    (connectedApps/appAccess.ts). Addresses that people typed are asked through frame/publicRequest.ts,
 *    which never reaches into the network that the server stands in.
 * 6. Failures are thrown as `new ApiError(code)`; codes and sentences stand in src/api/contract/errors.ts.
 */
import { Hono } from "hono";
import { routePath } from "hono/route";
import { accountsRoom } from "./accounts/accountsRoom.ts";
import { addonsRoom } from "./addons/addonsRoom.ts";
import { aiRoom } from "./ai/aiRoom.ts";
import { connectedAppsRoom } from "./connectedApps/connectedAppsRoom.ts";
import { feedsRoom } from "./feeds/feedsRoom.ts";
import { filesRoom } from "./files/filesRoom.ts";
import { ApiError, errorCodeOf, failureAnswer } from "./frame/apiError.ts";
import { hour, second } from "./frame/clock.ts";
import type { App, AppEnv, Room, ServerContext } from "./frame/context.ts";
import { giveRoomBack } from "./frame/database.ts";
import { requestLog } from "./frame/requestLog.ts";
import { clientAddress, countAnswers } from "./frame/requests.ts";
import { integrationsRoom } from "./integrations/integrationsRoom.ts";
import { mcpRoom } from "./mcp/mcpRoom.ts";
import { notesLockRoom } from "./notesLock/notesLockRoom.ts";
import { notificationsRoom } from "./notifications/notificationsRoom.ts";
import { onboardingRoom } from "./onboarding/onboardingRoom.ts";
import { operatorRoom } from "./operator/operatorRoom.ts";
import { photosRoom } from "./photos/photosRoom.ts";
import { sitesRoom } from "./publishing/sitesRoom.ts";
import { sharingRoom } from "./sharing/sharingRoom.ts";
import { supportRoom } from "./support/supportRoom.ts";
import { syncRoom } from "./sync/syncRoom.ts";
import { teamsRoom } from "./teams/teamsRoom.ts";
import { templatesRoom } from "./templates/templatesRoom.ts";
import { testingRoom } from "./testing/testingRoom.ts";
import { keepHostsApart } from "./website/hosts.ts";
import { notFoundPage } from "./website/smallPages.ts";
import { websiteRoom } from "./website/websiteRoom.ts";

/** Where two rooms know one address, the earlier one answers; the website takes what is left. */
const rooms: Room[] = [
  testingRoom,
  accountsRoom,
  notesLockRoom,
  teamsRoom,
  syncRoom,
  filesRoom,
  notificationsRoom,
  supportRoom,
  templatesRoom,
  onboardingRoom,
  feedsRoom,
  photosRoom,
  sitesRoom,
  sharingRoom,
  addonsRoom,
  aiRoom,
  connectedAppsRoom,
  mcpRoom,
  integrationsRoom,
  operatorRoom,
  websiteRoom,
];

/** Puts all rooms together. */
export function buildApp(server: ServerContext): App {
  const app = new Hono<AppEnv>();
  app.use(requestLog(server));
  app.use(async (request, next) => {
    const memory = server.memory.open(() => request.get("userId") ?? clientAddress(server, request));
    request.env.outgoing.once("close", () => memory.end());
    request.set("memory", memory);
    countAnswers(request);
    await next();
  });
  app.use(keepHostsApart(server));
  app.onError((error, request) => {
    const code = errorCodeOf(error);
    // Another program may hold the database.
    const isLocked = code === "busy" && !(error instanceof ApiError);
    if (code === "server_error" || isLocked) server.log.failure(routePath(request), error);
    return failureAnswer(code, error instanceof ApiError ? error.retryAfter : undefined);
  });
  app.notFound((request) =>
    request.req.path.startsWith("/api/") ? failureAnswer("not_found") : notFoundPage(),
  );
  for (const room of rooms) {
    room.addRoutes(app, server);
    if (room.cleanUp) server.jobs.addCleanUp("clean-up", hour, () => room.cleanUp?.(server));
  }
  // Not awaited: closing would wait for a slow mail server.
  server.jobs.add("mails", second, () => void server.mails.deliverWaiting());
  server.jobs.add("disk space", second, () => server.disk.watch());
  server.jobs.add("free pages", second, () => giveRoomBack(server));
  server.jobs.add("throttles", hour, () => server.throttles.cleanUp());
  return app;
}
