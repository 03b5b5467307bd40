import { z } from "zod";
import { onboardingSteps } from "../../src/api/contract/records.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Room } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";

const stepBody = z.object({ ms: z.number().min(0).max(1e9).default(0) });

/** Counts how far people get when they first set up a workspace, by day and without their names. */
export const onboardingRoom: Room = {
  addRoutes(app, server) {
    app.post("/api/onboarding/:step", async (request) => {
      requirePerson(server, request);
      const { ms } = await readJson(request, stepBody);
      const step = onboardingSteps.find((known) => known === pathPart(request, "step"));
      if (!step) throw new ApiError("bad_request");
      const today = new Date(server.clock.now()).toISOString().slice(0, 10);
      server.db
        .prepare(
          `INSERT INTO onboarding (day, step, count, total_ms) VALUES (?, ?, 1, ?)
           ON CONFLICT DO UPDATE SET count = count + 1, total_ms = total_ms + excluded.total_ms`,
        )
        .run(today, step, Math.round(ms));
      return request.json({});
    });
  },
};
