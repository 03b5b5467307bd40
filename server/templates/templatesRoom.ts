import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import { requireConfirmedAddress, requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Room } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { newToken } from "../frame/secrets.ts";
import { textForStrangers } from "./withoutPrivateParts.ts";

const shareBody = z.object({ page: z.looseObject({ title: z.string(), blocks: z.array(z.unknown()) }) });

/** Copies of pages that people hand to others as templates. */
export const templatesRoom: Room = {
  addRoutes(app, server) {
    const { db, clock, settings, throttles } = server;

    app.post("/api/template-shares", async (request) => {
      const { user } = requirePerson(server, request);
      requireConfirmedAddress(user);
      throttles.take("uploadsByPerson", user.id);
      const { page } = await readJson(request, shareBody, bodyLimits.template);
      const token = newToken();
      db.prepare("INSERT INTO template_shares (token, user, page, created_at) VALUES (?, ?, ?, ?)").run(
        token,
        user.id,
        textForStrangers(page),
        clock.now(),
      );
      return request.json({ url: `${settings.publicUrl}/?template=${token}` });
    });

    app.get("/api/template-shares/:token", (request) => {
      requirePerson(server, request);
      const share = db
        .prepare<[string], { page: string; name: string }>(
          "SELECT page, name FROM template_shares JOIN users ON users.id = user WHERE token = ?",
        )
        .get(pathPart(request, "token"));
      if (!share) throw new ApiError("template_gone");
      const text = `{"page":${share.page},"sharedBy":${JSON.stringify(share.name)}}`;
      return request.body(text, 200, { "Content-Type": "application/json" });
    });
  },
};
