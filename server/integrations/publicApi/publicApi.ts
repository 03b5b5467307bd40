import { BuildError, McpToolError } from "../../../src/ai/tools/tool.ts";
import type { App, Request, ServerContext } from "../../frame/context.ts";
import { addDatabaseRoutes } from "./databaseRoutes.ts";
import { addPageRoutes } from "./pageRoutes.ts";

/** Adds a route of the public API. What its tools refuse is told to the program in their words. */
export type AddRoute = (
  method: "get" | "post" | "patch",
  path: string,
  answer: (request: Request) => Promise<object> | object,
) => void;

/** What programs read and change with the key of an integration. */
export function addPublicApi(app: App, server: ServerContext): void {
  const add: AddRoute = (method, path, answer) =>
    app[method](`/api/v1${path}`, async (request) => {
      try {
        return request.json(await answer(request));
      } catch (error) {
        if (!(error instanceof McpToolError || error instanceof BuildError)) throw error;
        const { message } = error;
        return request.json({ error: message, code: "bad_request", message }, 400);
      }
    });
  addPageRoutes(add, server);
  addDatabaseRoutes(add, server);
}
