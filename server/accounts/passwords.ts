import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";

const shortestPassword = 8;
const keyLength = 32;
/** Each hash takes 128 MiB for a moment; two at a time leave room for the rest of the server. */
const mostAtOnce = 2;

let running = 0;
const waiting: (() => void)[] = [];

async function derive(secret: string, salt: Buffer, cost: number): Promise<Buffer> {
  if (running >= mostAtOnce) await new Promise<void>((resolve) => waiting.push(resolve));
  else running++;
  try {
    const options: ScryptOptions = { N: cost, r: 8, p: 1, maxmem: 256 * cost * 8 };
    return await new Promise((resolve, reject) =>
      scrypt(secret, salt, keyLength, options, (error, key) => (error ? reject(error) : resolve(key))),
    );
  } finally {
    // Whoever waits next takes this place over.
    const next = waiting.shift();
    if (next) next();
    else running--;
  }
}

/** Refuses a new password that is too short; old ones are taken as they are. */
export function requireGoodPassword(password: string): void {
  if (password.length < shortestPassword) throw new ApiError("short_password");
}

/** What the database keeps of a secret that people choose: cost, salt and key. */
export async function hashSecret({ settings }: ServerContext, secret: string): Promise<string> {
  const cost = settings.test ? 2 ** 10 : 2 ** 17;
  const salt = randomBytes(16);
  const key = await derive(secret, salt, cost);
  return [cost, salt.toString("base64url"), key.toString("base64url")].join("$");
}

/** Whether a secret is the hashed one. Without a hash it does the same work and says no. */
export async function isHashedSecret(
  server: ServerContext,
  secret: string,
  hash: string | null | undefined,
): Promise<boolean> {
  const [cost, salt, key] = hash?.split("$") ?? [];
  if (!cost || !salt || !key) {
    await hashSecret(server, secret);
    return false;
  }
  const derived = await derive(secret, Buffer.from(salt, "base64url"), Number(cost));
  return timingSafeEqual(derived, Buffer.from(key, "base64url"));
}
