/*
 * Gathers the routes of accounts into one room and, on cleanUp, deletes the rows whose time is
 * over.
 */
import type { Room } from "../frame/context.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { addAvatarRoutes } from "./avatars.ts";
import { addGoogleRoutes } from "./googleRoutes.ts";
import { addProfileRoutes } from "./profileRoutes.ts";
import { longestSilence } from "./sessions.ts";
import { addSignInRoutes } from "./signInRoutes.ts";

/** People's accounts: signing up and in, e-mail addresses, passwords, names and pictures. */
export const accountsRoom: Room = {
  addRoutes(app, server) {
    addSignInRoutes(app, server);
    addProfileRoutes(app, server);
    addAvatarRoutes(app, server);
    addGoogleRoutes(app, server);
  },
  async cleanUp(server) {
    const { db, clock } = server;
    const now = clock.now();
    // Sessions and places go by silence: a row last used exactly longestSilence ago stays. Tokens
    // and codes go at the very moment in expires_at.
    await deleteInTurns(server, "sessions", "last_used_at < ?", now - longestSilence);
    db.prepare("DELETE FROM sign_in_places WHERE last_used_at < ?").run(now - longestSilence);
    db.prepare("DELETE FROM mail_tokens WHERE expires_at <= ?").run(now);
    db.prepare("DELETE FROM google_codes WHERE expires_at <= ?").run(now);
  },
};
