import type { ZodType } from "zod";
import { BuildError, McpToolError } from "../../../src/ai/tools/tool.ts";
import type { PublicRequest } from "../../../src/api/contract/publicApi.ts";
import type { App, Request } from "../../frame/context.ts";
import { readJson } from "../../frame/requests.ts";

/** Nothing that a request may hold nests deeper; what does is left as text, and no cell takes it. */
const deepestBody = 6;

export const readBody = <Body>(request: Request, schema: ZodType<Body>): Promise<Body> =>
  readJson(request, schema, undefined, deepestBody);

export type Answer = (request: Request) => Promise<object> | object;

/** Some of the routes of the public API, by the requests that programmers read. */
export type PublicRoutes = Partial<Record<PublicRequest, Answer>>;

/** Answers a request of the public API. What its tools refuse is told to the program in their words. */
export function addPublicRoute(app: App, name: string, answer: Answer): void {
  const [method = "", address = ""] = name.split(" ");
  const [path = ""] = address.replaceAll(/\{(\w+)\}/g, ":$1").split("?");
  app.on(method, `/api/v1${path}`, async (request) => {
    try {
      return request.json(await answer(request));
    } catch (error) {
      if (!(error instanceof McpToolError || error instanceof BuildError)) throw error;
      const { message } = error;
      return request.json({ error: message, code: "bad_request", message }, 400);
    }
  });
}
