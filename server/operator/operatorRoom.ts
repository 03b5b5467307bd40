/*
 * Serves the addresses under /api/operator/ to whoever holds the operator token from the settings.
 * A request passes the token check first and only then reaches the handlers, which list and answer
 * tickets, hand out password links, freeze teams and delete people. The handlers don't ask again
 * who is calling, so a new route has to stay under the same prefix and after the check.
 */
import { z } from "zod";
import type { Id } from "../../src/api/contract/records.ts";
import { newPasswordLink } from "../accounts/mailTokens.ts";
import { findUserByEmail } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Room, ServerContext } from "../frame/context.ts";
import { bearerToken, clientAddress, pathPart, readJson } from "../frame/requests.ts";
import { isSameSecret } from "../frame/secrets.ts";
import { answerTicket, latestTickets } from "./answeredTickets.ts";
import { deletePerson } from "./deletePerson.ts";

const replyBody = z.object({
  operator: z.string().trim().min(1).max(80),
  message: z.string().trim().min(1).max(200_000),
  solved: z.boolean().default(false),
});

/** What only whoever runs the server may do. For everybody else these addresses do not exist. */
export const operatorRoom: Room = {
  addRoutes(app, server) {
    const { db, settings, streams, throttles } = server;

    app.use("/api/operator/*", async (request, next) => {
      const token = bearerToken(request);
      if (!settings.operatorToken || !token) throw new ApiError("not_found");
      // The try is taken before the tokens are compared and given back on a match, so what stays
      // counted against an address is its wrong tokens. A request without a token ends earlier and
      // costs no try.
      const claim = ["triesFromAddress", clientAddress(server, request)] as const;
      throttles.take(...claim);
      if (!isSameSecret(token, settings.operatorToken)) throw new ApiError("not_found");
      throttles.giveBack([claim]);
      await next();
    });

    app.get("/api/operator/tickets", (request) => request.json({ tickets: latestTickets(db) }));

    app.post("/api/operator/tickets/:id/reply", async (request) => {
      answerTicket(server, pathPart(request, "id"), await readJson(request, replyBody));
      return request.json({});
    });

    app.post("/api/operator/reset-link", async (request) => {
      const { email } = await readJson(request, z.object({ email: z.string() }));
      const user = findUserByEmail(server, email.trim().toLowerCase());
      if (!user) throw new ApiError("not_found");
      return request.json({ link: newPasswordLink(server, user) });
    });

    app.post("/api/operator/teams/:id/freeze", async (request) => {
      const { frozen } = await readJson(request, z.object({ frozen: z.boolean() }));
      // Looked up first, because an UPDATE that matches no row succeeds silently and would be
      // answered like a real change.
      const id = findTeam(server, pathPart(request, "id"));
      db.prepare("UPDATE teams SET frozen = ? WHERE id = ?").run(frozen ? 1 : 0, id);
      streams.send(id, "team", {});
      return request.json({});
    });

    app.delete("/api/operator/users/:id", async (request) => {
      await deletePerson(server, pathPart(request, "id"));
      return request.json({});
    });
  },
};

/**
 * Gives back the id it was handed once a row proves it; a team with deleted_at set counts as
 * missing.
 */
function findTeam({ db }: ServerContext, id: string): Id {
  const found = db.prepare("SELECT 1 FROM teams WHERE id = ? AND deleted_at IS NULL").get(id);
  if (!found) throw new ApiError("no_team");
  return id;
}
