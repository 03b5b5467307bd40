import type { App, ServerContext } from "../../frame/context.ts";
import { routeAdder } from "./apiRoute.ts";
import { addDatabaseRoutes } from "./databaseRoutes.ts";
import { addPageRoutes } from "./pageRoutes.ts";

/** What programs read and change with the key of an integration. */
export function addPublicApi(app: App, server: ServerContext): void {
  const add = routeAdder(app);
  addPageRoutes(add, server);
  addDatabaseRoutes(add, server);
}
