import type { Request, ServerContext } from "../frame/context.ts";
import { clientAddress } from "../frame/requests.ts";
import type { Claim } from "../frame/throttles.ts";
import { askerOf, isHashedSecret } from "./passwords.ts";
import { isKnownPlace } from "./signInPlaces.ts";
import type { UserRow } from "./users.ts";

/** Tries count while they run, so that many at once are no way round; those that come to nothing do not stay. */
async function countWhileWrong(
  { throttles }: ServerContext,
  claims: Claim[],
  check: () => boolean | Promise<boolean>,
): Promise<boolean> {
  throttles.takeAll(claims);
  let isWrong = false;
  try {
    isWrong = !(await check());
    return !isWrong;
  } finally {
    if (!isWrong) throttles.giveBack(claims);
  }
}

/**
 * Runs a check that somebody who is signed in can get wrong, and stops those who guess. `secret` names what
 * they guess at.
 */
export function limitTries(
  server: ServerContext,
  secret: string,
  check: () => boolean | Promise<boolean>,
): Promise<boolean> {
  return countWhileWrong(server, [["triesForAccount", secret]], check);
}

/**
 * Checks the password that somebody signs in with. Wrong ones shut out the client address they come from;
 * many from everywhere also shut out others, but none from which the account's owner has signed in before.
 */
export async function isRightPassword(
  server: ServerContext,
  request: Request,
  { email, password }: { email: string; password: string },
  user: UserRow | undefined,
): Promise<boolean> {
  const address = clientAddress(server, request);
  const isKnown = user !== undefined && isKnownPlace(server, request, user.id);
  // Counting begins anew with a new password: whoever forgot the old one has used up their tries.
  const account = `${email} ${user?.password_hash ?? ""}`;
  const place = `${address} ${account}`;
  const claims: Claim[] = [["signInsFromAddress", place]];
  if (!isKnown)
    claims.push(
      ["signInsForAccount", account],
      ["triesFromAddress", address],
      ["triesFromAddressForAccount", place],
    );
  // Somebody known does not wait behind strangers who share their address.
  const asker = askerOf(server, request, isKnown ? user.id : undefined);
  const check = () => isHashedSecret(server, password, user?.password_hash, asker);
  if (!(await countWhileWrong(server, claims, check))) return false;
  // It was them who mistyped: a whole school may share the address.
  const mistyped = server.throttles.forget("triesFromAddressForAccount", place);
  server.throttles.giveBack(Array<Claim>(mistyped).fill(["triesFromAddress", address]));
  return true;
}
