import type { ZodType } from "zod";
import { BuildError, McpToolError } from "../../../src/ai/tools/tool.ts";
import type { App, Request } from "../../frame/context.ts";
import { readJson } from "../../frame/requests.ts";

/** Nothing that a request may hold nests deeper; what does is left as text, and no cell takes it. */
const deepestBody = 6;

export const readBody = <Body>(request: Request, schema: ZodType<Body>): Promise<Body> =>
  readJson(request, schema, undefined, deepestBody);

/** Adds a route of the public API. What its tools refuse is told to the program in their words. */
export type AddRoute = (
  method: "get" | "post" | "patch",
  path: string,
  answer: (request: Request) => Promise<object> | object,
) => void;

export const routeAdder =
  (app: App): AddRoute =>
  (method, path, answer) =>
    app[method](`/api/v1${path}`, async (request) => {
      try {
        return request.json(await answer(request));
      } catch (error) {
        if (!(error instanceof McpToolError || error instanceof BuildError)) throw error;
        const { message } = error;
        return request.json({ error: message, code: "bad_request", message }, 400);
      }
    });
