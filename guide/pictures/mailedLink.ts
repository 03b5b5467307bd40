/*
 * Asks the server's test route for the mails sent to an address and returns the first link of the
 * last one, throwing if there is none.
 */
import type { Reader } from "../../scripts/guide/Reader.ts";

/** The link in the newest mail to somebody. */
export async function mailedLink({ serverUrl }: Reader, address: string): Promise<string> {
  const answer = await fetch(`${serverUrl}/api/test/mails?to=${encodeURIComponent(address)}`);
  const { mails } = (await answer.json()) as { mails: { links: string[] }[] };
  const link = mails.at(-1)?.links[0];
  if (!link) throw new Error(`No mail with a link went to ${address}`);
  return link;
}
