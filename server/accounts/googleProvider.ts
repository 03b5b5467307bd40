import { z } from "zod";
import { hour, second } from "../frame/clock.ts";
import type { Settings } from "../frame/settings.ts";

const longestWait = 10 * second;
/** How long the provider's addresses are kept: anybody can begin a sign-in, as often as they like. */
const discoveryLife = hour;

const discoverySchema = z.object({
  issuer: z.string(),
  authorization_endpoint: z.string(),
  token_endpoint: z.string(),
  userinfo_endpoint: z.string().optional(),
});
const claimsSchema = z.object({
  sub: z.string().min(1),
  email: z.string().optional(),
  // Some providers write it as a text.
  email_verified: z.union([z.boolean(), z.string()]).optional(),
  name: z.string().optional(),
});
const tokenClaimsSchema = claimsSchema.extend({
  iss: z.string(),
  aud: z.union([z.string(), z.array(z.string())]),
  exp: z.number(),
  nonce: z.string().optional(),
});

/** Who signed in, as the provider vouches for it. */
export interface GoogleIdentity {
  sub: string;
  email: string;
  isEmailVerified: boolean;
  name: string;
}

type GoogleSettings = NonNullable<Settings["google"]>;

async function fetchJson(url: string, init: RequestInit = {}): Promise<unknown> {
  const answer = await fetch(url, { ...init, redirect: "error", signal: AbortSignal.timeout(longestWait) });
  if (!answer.ok) throw new Error(`The sign-in provider answered ${answer.status}.`);
  return answer.json();
}

/** An OpenID provider: Google, or whichever the settings name. */
export class GoogleProvider {
  #settings: GoogleSettings;
  #redirectUri: string;
  #discovery: { document: z.infer<typeof discoverySchema>; endsAt: number } | null = null;

  constructor(settings: GoogleSettings, redirectUri: string) {
    this.#settings = settings;
    this.#redirectUri = redirectUri;
  }

  async #discover() {
    if (this.#discovery && this.#discovery.endsAt > Date.now()) return this.#discovery.document;
    const issuer = this.#settings.issuer.replace(/\/$/, "");
    const document = discoverySchema.parse(await fetchJson(`${issuer}/.well-known/openid-configuration`));
    this.#discovery = { document, endsAt: Date.now() + discoveryLife };
    return document;
  }

  /** Where the person signs in; the provider sends them back with `state`. */
  async signInAddress(state: string, nonce: string): Promise<string> {
    const address = new URL((await this.#discover()).authorization_endpoint);
    const query = {
      client_id: this.#settings.id,
      redirect_uri: this.#redirectUri,
      response_type: "code",
      scope: "openid email profile",
      prompt: "select_account",
      state,
      nonce,
    };
    for (const [key, value] of Object.entries(query)) address.searchParams.set(key, value);
    return address.href;
  }

  /** Turns the code that came back into the person's identity. */
  async identify(code: string, nonce: string): Promise<GoogleIdentity> {
    const discovery = await this.#discover();
    const { id, secret } = this.#settings;
    const answer = await fetchJson(discovery.token_endpoint, {
      method: "POST",
      body: new URLSearchParams({
        grant_type: "authorization_code",
        code,
        client_id: id,
        client_secret: secret,
        redirect_uri: this.#redirectUri,
      }),
    });
    const tokens = z.object({ id_token: z.string(), access_token: z.string().optional() }).parse(answer);
    // The token comes straight from the provider, whose certificate vouches for it in place of a signature.
    const payload = Buffer.from(tokens.id_token.split(".")[1] ?? "", "base64url").toString("utf8");
    const token = tokenClaimsSchema.parse(JSON.parse(payload));
    const isMeant =
      token.iss === discovery.issuer && [token.aud].flat().includes(id) && token.nonce === nonce;
    // The provider's clock counts here, not the one that tests set.
    if (!isMeant || token.exp * second < Date.now())
      throw new Error("The sign-in was not meant for this server.");

    let claims: z.infer<typeof claimsSchema> = token;
    if (!claims.email && discovery.userinfo_endpoint && tokens.access_token) {
      const headers = { Authorization: `Bearer ${tokens.access_token}` };
      const more = claimsSchema.parse(await fetchJson(discovery.userinfo_endpoint, { headers }));
      if (more.sub === token.sub) claims = more;
    }
    const email = (claims.email ?? "").trim().toLowerCase();
    return {
      sub: claims.sub,
      email,
      isEmailVerified: String(claims.email_verified) === "true",
      name: claims.name ?? "",
    };
  }
}
