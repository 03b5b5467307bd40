import { setTimeout as pause } from "node:timers/promises";
import { z } from "zod";
import type { App, AppEnv } from "../frame/context.ts";
import { answeredAlready, readJson } from "../frame/requests.ts";

const failureBody = z.object({
  method: z.string(),
  /** As the request spells it; "*" stands for any part. */
  path: z.string(),
  times: z.number().int().positive().default(1),
  status: z.number().int().min(200).max(599).optional(),
  body: z.unknown().optional(),
  drop: z.enum(["before", "after"]).optional(),
  delay: z.number().nonnegative().optional(),
});
type Failure = z.infer<typeof failureBody>;

function isMeant({ method, path }: Failure, request: { method: string; path: string }): boolean {
  const parts = path.split("/");
  const asked = request.path.split("/");
  return (
    method.toUpperCase() === request.method &&
    parts.length === asked.length &&
    parts.every((part, index) => part === "*" || part === asked[index])
  );
}

/** Makes requests fail on demand; answers a function that forgets what was ordered. */
export function addFailures(app: App): () => void {
  let ordered: Failure[] = [];

  app.use<"*", AppEnv>("*", async (request, next) => {
    const failure = ordered.find((one) => isMeant(one, request.req));
    if (!failure) return next();
    failure.times--;
    if (failure.times === 0) ordered = ordered.filter((one) => one !== failure);
    if (failure.delay) await pause(failure.delay);
    const { socket } = request.env.incoming;
    if (failure.drop === "before") {
      socket.destroy();
      return answeredAlready;
    }
    if (failure.status !== undefined) return Response.json(failure.body ?? {}, { status: failure.status });
    await next();
    if (failure.drop === "after") {
      socket.destroy();
      request.res = answeredAlready;
    }
  });

  app.post("/api/test/fail", async (request) => {
    ordered.push(await readJson(request, failureBody));
    return request.json({});
  });
  return () => {
    ordered = [];
  };
}
