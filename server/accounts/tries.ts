import type { Request, ServerContext } from "../frame/context.ts";
import { clientAddress } from "../frame/requests.ts";

/**
 * Runs a check that people can get wrong, and stops those who guess. Tries count while they run, so that
 * many at once are no way round.
 */
export async function limitTries(
  server: ServerContext,
  request: Request,
  account: string,
  check: () => boolean | Promise<boolean>,
): Promise<boolean> {
  const address = clientAddress(server, request);
  server.throttles.take("triesFromAddress", address);
  if (account) server.throttles.take("triesForAccount", account);
  const isRight = await check();
  if (isRight) {
    server.throttles.giveBack("triesFromAddress", address);
    if (account) server.throttles.giveBack("triesForAccount", account);
  }
  return isRight;
}
