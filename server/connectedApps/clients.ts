import type { Id } from "../../src/api/contract/records.ts";
import { isLoopback, isRedirectAddress } from "../../src/api/redirectAddress.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";

/** An app that may ask people for access. Anybody can register one, under any name. */
export interface AppClient {
  id: Id;
  name: string;
}

export function addClient({ db, clock }: ServerContext, name: string, redirectUris: string[], id?: Id): Id {
  const clientId = id ?? `app_${randomTail(20)}`;
  db.prepare(
    `INSERT INTO oauth_clients (id, name, redirect_uris, created_at) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET name = excluded.name, redirect_uris = excluded.redirect_uris`,
  ).run(clientId, name, JSON.stringify(redirectUris), clock.now());
  return clientId;
}

/** The app that an address belongs to. Nobody is ever sent to an address that its app did not register. */
export function requireClient({ db }: ServerContext, id: string, redirectUri: string): AppClient {
  const client = db
    .prepare<[string], AppClient & { redirect_uris: string }>(
      "SELECT id, name, redirect_uris FROM oauth_clients WHERE id = ?",
    )
    .get(id);
  const registered = client ? (JSON.parse(client.redirect_uris) as string[]) : [];
  const isKnown = isRedirectAddress(redirectUri) && registered.some((one) => isSameAddress(one, redirectUri));
  if (!client || !isKnown) throw new ApiError("unknown_app");
  return { id: client.id, name: client.name };
}

/** Programs on the person's computer listen on whichever port is free. */
function isSameAddress(registered: string, asked: string): boolean {
  if (registered === asked) return true;
  const [one, other] = [new URL(registered), new URL(asked)];
  if (one.protocol !== "http:" || !isLoopback(one)) return false;
  one.port = "";
  other.port = "";
  return one.href === other.href;
}

/** Where the browser returns to, as people are told: a host, or the scheme of an app. */
export function nameRedirect(redirectUri: string): string {
  const { protocol, host } = new URL(redirectUri);
  return /^https?:$/.test(protocol) ? host : protocol.slice(0, -1);
}
