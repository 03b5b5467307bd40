import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { FakeService } from "./fakeService.ts";

/** Who signs in next; everything may be left out. */
const scriptSchema = z.object({
  email: z.string().default("google@seed.test"),
  emailVerified: z.boolean().default(true),
  name: z.string().default("Google Person"),
  /** Google's own id of the account: the address when it is left out. */
  sub: z.string().optional(),
  cancelled: z.boolean().default(false),
  /** Gives the address only when asked for it, as some providers do. */
  emailApart: z.boolean().default(false),
});

/**
 * An OpenID provider under /google that asks nobody: it signs in whoever `POST /google/script` named last.
 * Set RUVEL_GOOGLE_ISSUER to its address followed by /google.
 */
export function fakeGoogle(): FakeService {
  let script = scriptSchema.parse({});
  const nonces = new Map<string, string>();

  const claims = () => ({
    sub: script.sub ?? script.email,
    name: script.name,
    email: script.email,
    email_verified: script.emailVerified,
  });

  return {
    answer(request, url) {
      const issuer = `${url.origin}/google`;
      const query = (name: string) => url.searchParams.get(name) ?? "";
      switch (`${request.method} ${url.pathname}`) {
        case "POST /google/script":
          script = scriptSchema.parse(JSON.parse(request.body || "{}"));
          return Response.json({});
        case "GET /google/.well-known/openid-configuration":
          return Response.json({
            issuer,
            authorization_endpoint: `${issuer}/authorize`,
            token_endpoint: `${issuer}/token`,
            userinfo_endpoint: `${issuer}/userinfo`,
          });
        case "GET /google/authorize": {
          const back = new URL(query("redirect_uri"));
          back.searchParams.set("state", query("state"));
          if (script.cancelled) {
            back.searchParams.set("error", "access_denied");
          } else {
            const code = randomBytes(12).toString("hex");
            nonces.set(code, query("nonce"));
            back.searchParams.set("code", code);
          }
          return new Response(null, { status: 302, headers: { Location: back.href } });
        }
        case "POST /google/token": {
          const form = new URLSearchParams(request.body);
          const code = form.get("code") ?? "";
          const nonce = nonces.get(code);
          if (nonce === undefined) return Response.json({ error: "invalid_grant" }, { status: 400 });
          nonces.delete(code);
          const { email, email_verified, ...others } = claims();
          const token = {
            iss: issuer,
            aud: form.get("client_id"),
            exp: Math.floor(Date.now() / 1000) + 3600,
            nonce,
            ...others,
            ...(script.emailApart ? {} : { email, email_verified }),
          };
          const part = (value: object) => Buffer.from(JSON.stringify(value)).toString("base64url");
          return Response.json({
            id_token: `${part({ alg: "none" })}.${part(token)}.`,
            access_token: "fake",
          });
        }
        case "GET /google/userinfo":
          return Response.json(claims());
        default:
          return undefined;
      }
    },
  };
}
