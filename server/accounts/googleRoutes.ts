/*
 * Takes a person through a sign-in with Google and back into the interface. The start route seals
 * the visit into the `state` that travels to the provider; the callback opens it, has the provider
 * turn its code into an identity, and finds or makes the account. It then sends the browser on
 * with a short-lived code of the server's own, which the finish route trades for a sign-in if the
 * caller knows the verifier behind the challenge from the start. Two further routes disconnect
 * Google from an account and permit the connection again.
 */
import { createHash } from "node:crypto";
import { z } from "zod";
import type { Id, Ms, SignIn } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import { minute } from "../frame/clock.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { readJson } from "../frame/requests.ts";
import { fingerprint, isSameSecret, newToken } from "../frame/secrets.ts";
import { accountForGoogle, type GoogleError } from "./googleAccounts.ts";
import { GoogleProvider } from "./googleProvider.ts";
import { isPasswordPaused } from "./passwords.ts";
import { requirePerson } from "./sessions.ts";
import { signIn } from "./signInRoutes.ts";
import { findUser } from "./users.ts";

/**
 * Counted from the `startedAt` inside the sealed visit, as no row exists yet that could expire.
 */
const longestVisit = 30 * minute;
/**
 * Covers just the step from the callback's redirect to the finish call.
 */
const codeLife = 5 * minute;

/** What a sign-in began with. It travels to Google and back, sealed, and is kept nowhere. */
const visitSchema = z.object({
  challenge: z.string(),
  lang: z.enum(["en", "ar"]),
  invite: z.string(),
  client: z.enum(["web", "phone", "desktop"]),
  /** Path in the interface, for the web. */
  returnTo: z.string(),
  /** Where the desktop program listens. */
  port: z.number(),
  nonce: z.string(),
  startedAt: z.number(),
});
type Visit = z.infer<typeof visitSchema>;

/**
 * Unknown values fall back to "web" and "en" instead of failing. A missing port becomes 0, which
 * `wayBack` does not take for a port.
 */
function readVisit(request: Request, now: Ms): Visit {
  const query = (name: string) => request.req.query(name) ?? "";
  const client = query("client");
  return {
    challenge: query("challenge"),
    lang: query("lang") === "ar" ? "ar" : "en",
    invite: query("invite"),
    client: client === "phone" || client === "desktop" ? client : "web",
    returnTo: query("return"),
    port: Number(query("port")),
    nonce: newToken(),
    startedAt: now,
  };
}

/** The address that takes the browser back to the interface, with a code or the reason why there is none. */
export function wayBack(
  publicUrl: string,
  visit: Pick<Visit, "client" | "returnTo" | "port" | "lang">,
  answer: { google: string } | { google_error: GoogleError },
): string {
  const isPort = Number.isInteger(visit.port) && visit.port >= 1024 && visit.port <= 65_535;
  let address = new URL("/", publicUrl);
  if (visit.client === "phone") {
    address = new URL("/auth/google/done", publicUrl);
    if (visit.lang === "ar") address.searchParams.set("lang", "ar");
  } else if (visit.client === "desktop" && isPort) {
    // The visit chooses only the port, never the host, so the code stays on the person's own
    // machine.
    address = new URL(`http://127.0.0.1:${visit.port}/`);
  } else if (/^\/(?![/\\])[^\\]*$/.test(visit.returnTo) && URL.canParse(visit.returnTo, publicUrl)) {
    // Reading an address drops tabs and line breaks, so the result is looked at, too.
    const chosen = new URL(visit.returnTo, publicUrl);
    // A slash, a tab and another slash pass the pattern but are read as the start of another host.
    // The origin then differs, and the root address stays.
    if (chosen.origin === address.origin) address = chosen;
  }
  // `set` replaces a parameter of the same name that `returnTo` brought along; its other
  // parameters stay.
  for (const [key, value] of Object.entries(answer)) address.searchParams.set(key, value);
  return address.href;
}

export function addGoogleRoutes(app: App, server: ServerContext): void {
  const { db, clock, settings, serverKey } = server;
  const provider =
    settings.google && new GoogleProvider(settings.google, `${settings.publicUrl}/api/auth/google/callback`);

  app.get("/api/auth/google/start", async (request) => {
    const visit = readVisit(request, clock.now());
    const fail = () => request.redirect(wayBack(settings.publicUrl, visit, { google_error: "failed" }));
    // A SHA-256 hash has 256 bits, which at 6 bits a character makes 43 characters of unpadded
    // base64url, the form that the finish route computes.
    if (!provider || !/^[A-Za-z0-9_-]{43}$/.test(visit.challenge)) return fail();
    try {
      // The nonce goes out twice, sealed in the state and openly for the provider to put into its
      // token, so that the callback can compare them.
      return request.redirect(
        await provider.signInAddress(serverKey.seal(JSON.stringify(visit)), visit.nonce),
      );
    } catch (error) {
      server.log.failure("reaching the sign-in provider", error);
      return fail();
    }
  });

  app.get("/api/auth/google/callback", async (request) => {
    const opened = serverKey.open(request.req.query("state") ?? "");
    // Without a readable state this visit only gives `wayBack` something to go by; the next check
    // ends it as expired.
    const visit = opened ? visitSchema.parse(JSON.parse(opened)) : readVisit(request, 0);
    const goBack = (answer: Parameters<typeof wayBack>[2]) =>
      request.redirect(wayBack(settings.publicUrl, visit, answer));
    if (!opened || visit.startedAt < clock.now() - longestVisit) return goBack({ google_error: "expired" });
    const code = request.req.query("code");
    if (!code || !provider) {
      const isCancelled = request.req.query("error") === "access_denied";
      return goBack({ google_error: isCancelled ? "cancelled" : "failed" });
    }
    try {
      const identity = await provider.identify(code, visit.nonce);
      // The account and its code are written together or not at all. The provider is asked
      // beforehand because a transaction here cannot wait for a promise. `accountForGoogle`
      // returns its refusals before its own first write.
      const answer = db.transaction(() => {
        const account = accountForGoogle(server, identity, visit);
        if (typeof account === "string") return { google_error: account };
        const ownCode = newToken();
        db.prepare(
          "INSERT INTO google_codes (code_hash, challenge, user, created, expires_at) VALUES (?, ?, ?, ?, ?)",
        ).run(
          fingerprint(ownCode),
          visit.challenge,
          account.user.id,
          account.created ? 1 : 0,
          clock.now() + codeLife,
        );
        return { google: ownCode };
      })();
      return goBack(answer);
    } catch (error) {
      server.log.failure("signing in with the provider", error);
      return goBack({ google_error: "failed" });
    }
  });

  app.post("/api/auth/google/finish", async (request) => {
    const { code, verifier } = await readJson(request, z.object({ code: z.string(), verifier: z.string() }));
    if (!provider) throw new ApiError("google_off");
    // Reading and deleting are one statement, so a code is used up by the first try, even one with
    // a wrong verifier.
    const taken = db
      .prepare<[string], { challenge: string; user: Id; created: 0 | 1; expires_at: Ms }>(
        "DELETE FROM google_codes WHERE code_hash = ? RETURNING challenge, user, created, expires_at",
      )
      .get(fingerprint(code));
    const challenge = createHash("sha256").update(verifier).digest("base64url");
    const user = taken && findUser(server, taken.user);
    if (!user || taken.expires_at <= clock.now() || !isSameSecret(taken.challenge, challenge)) {
      throw new ApiError("google_expired");
    }
    const answer: SignIn & { created: boolean } = {
      ...signIn(server, request, user),
      created: taken.created === 1,
    };
    return request.json(answer);
  });

  app.delete("/api/auth/google", (request) => {
    const { user } = requirePerson(server, request);
    if (!provider) throw new ApiError("google_off");
    // Without a working password, the person would be left with no way to sign in once Google is
    // disconnected.
    if (!user.password_hash || isPasswordPaused(user.password_hash)) throw new ApiError("no_password");
    // `google_off` keeps `accountForGoogle` from connecting a once confirmed account again by its
    // address alone.
    const disconnect = "UPDATE users SET google_sub = NULL, google_email = NULL, google_off = 1 WHERE id = ?";
    db.prepare(disconnect).run(user.id);
    return request.json({});
  });

  // Connects nothing by itself: the next Google sign-in with the same address does that.
  app.post("/api/auth/google/allow", (request) => {
    const { user } = requirePerson(server, request);
    if (!provider) throw new ApiError("google_off");
    db.prepare("UPDATE users SET google_off = 0 WHERE id = ?").run(user.id);
    return request.json({});
  });
}
