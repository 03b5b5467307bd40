import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { ApiError } from "../frame/apiError.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { type Asker, FairLine } from "../frame/fairLine.ts";
import { clientAddress } from "../frame/requests.ts";

const shortestPassword = 8;
const keyLength = 32;
/** Each hash takes 128 MiB for a moment; two at a time leave room for the rest of the server. */
const hashing = new FairLine(2);
/** For hashes that no request waits for. */
const nobody: Asker = { groups: [] };

/**
 * Whose turn it is when a request waits for a hash: people whom the server knows have half of all turns,
 * however many addresses strangers come from. Some have 65,536 networks that begin alike.
 */
export function askerOf(server: ServerContext, request: Request, person = request.get("userId")): Asker {
  const { outgoing } = request.env;
  const address = clientAddress(server, request);
  const networks = address.split(":").slice(0, 3).join(":");
  const groups = [person ? "known" : "strangers", networks, address, person ?? ""];
  return { groups, isGone: () => outgoing.destroyed };
}

function derive(secret: string, salt: Buffer, cost: number, asker: Asker): Promise<Buffer> {
  const options: ScryptOptions = { N: cost, r: 8, p: 1, maxmem: 256 * cost * 8 };
  const begin = () =>
    new Promise<Buffer>((resolve, reject) =>
      scrypt(secret, salt, keyLength, options, (error, key) => (error ? reject(error) : resolve(key))),
    );
  return hashing.run(asker, begin);
}

/** Refuses a new password that is too short; old ones are taken as they are. */
export function requireGoodPassword(password: string): void {
  if (password.length < shortestPassword) throw new ApiError("short_password");
}

/** What the database keeps of a secret that people choose: cost, salt and key. */
export async function hashSecret(
  { settings }: ServerContext,
  secret: string,
  asker = nobody,
): Promise<string> {
  const cost = settings.test ? 2 ** 10 : 2 ** 17;
  const salt = randomBytes(16);
  const key = await derive(secret, salt, cost, asker);
  return [cost, salt.toString("base64url"), key.toString("base64url")].join("$");
}

/**
 * Whether nobody signs in with the password until somebody who is signed in changes it. Earlier versions
 * paused it when they connected an account with Google.
 */
export const isPasswordPaused = (hash: string | null) => hash?.endsWith("$paused") === true;

/** Whether a secret is the hashed one. Without a hash it does the same work and says no. */
export async function isHashedSecret(
  server: ServerContext,
  secret: string,
  hash: string | null | undefined,
  asker: Asker,
): Promise<boolean> {
  const [cost, salt, key] = hash?.split("$") ?? [];
  if (!cost || !salt || !key) {
    await hashSecret(server, secret, asker);
    return false;
  }
  const derived = await derive(secret, Buffer.from(salt, "base64url"), Number(cost), asker);
  return timingSafeEqual(derived, Buffer.from(key, "base64url"));
}
