import type { PublicRequest } from "../../../src/api/contract/publicApi.ts";
import type { App, ServerContext } from "../../frame/context.ts";
import { type Answer, addPublicRoute } from "./apiRoute.ts";
import { databaseRoutes } from "./databaseRoutes.ts";
import { pageRoutes } from "./pageRoutes.ts";

/** What programs read and change with the key of an integration. */
export function addPublicApi(app: App, server: ServerContext): void {
  const routes: Record<PublicRequest, Answer> = { ...pageRoutes(server), ...databaseRoutes(server) };
  for (const [name, answer] of Object.entries(routes)) addPublicRoute(app, name, answer);
}
