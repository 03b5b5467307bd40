import { isIPv6 } from "node:net";
import type { Ms } from "../../src/api/contract/records.ts";
import { ApiError } from "./apiError.ts";
import { type Clock, day, hour, minute, second } from "./clock.ts";

/*
 * Whoever runs into a limit must be the one who used it up: what somebody can set off for another person's
 * account or address never counts towards what that person needs themselves.
 */
const rules = {
  /** Wrong passwords, proofs and codes from people who are signed in, for each account. */
  triesForAccount: { times: 10, within: 15 * minute },
  /** Wrong passwords at sign-in: for one account from one client address, then from everywhere. */
  signInsFromAddress: { times: 10, within: 15 * minute },
  signInsForAccount: { times: 100, within: 15 * minute },
  /** Wrong sign-ins and links from one client address, whichever account they aim at. */
  triesFromAddress: { times: 100, within: 15 * minute },
  /** Those among them that aimed at one account: they no longer count once its owner signs in there. */
  triesFromAddressForAccount: { times: 100, within: 15 * minute },

  /** Mails for each receiving address: those about an account, links for a new password, invitations. */
  mailsToAddress: { times: 5, within: hour },
  passwordLinksToAddress: { times: 5, within: hour },
  invitationsToAddress: { times: 5, within: hour },
  /** Password links that one client address asks for, for each receiving address. */
  passwordLinksAskedFor: { times: 5, within: hour },
  /** A school invites all its people on one day. */
  invitationsByPerson: { times: 500, within: day },

  /** Open look-ups of secrets, for each client address. */
  lookupsFromAddress: { times: 60, within: minute },
  signupsFromAddress: { times: 60, within: minute },
  /** Each one sends a mail to an address that may be anybody's. */
  signupsInDayFromAddress: { times: 500, within: day },
  /** New e-mail addresses for one account: the answer tells whether an address has one already. */
  addressChangesByPerson: { times: 10, within: hour },
  /** Each one ends the mailed links by which the account's owner may be about to put an intruder out. */
  passwordChangesByPerson: { times: 10, within: hour },
  /** Names and pictures: every device of every colleague fetches the workspace again. */
  profileChangesByPerson: { times: 60, within: 10 * minute },
  workspacesByPerson: { times: 60, within: hour },
  uploadsByPerson: { times: 1500, within: 10 * minute },
  /** Answers of models and speech services, which cost money. */
  modelCallsByPerson: { times: 60, within: minute },
  supportChatsByPerson: { times: 60, within: hour },
  callsByApp: { times: 120, within: minute },
  /** Each one is sent to an address that may be anybody's. */
  webhookTests: { times: 20, within: minute },
  /** For all calendars of a person: a database may have to be looked for on every page. */
  readsOfCalendars: { times: 60, within: minute },
  /** Apps that register themselves, which stay for a week. Services do it anew for each person who adds one. */
  appsInDayFromAddress: { times: 2000, within: day },
} satisfies Record<string, { times: number; within: Ms }>;

export type ThrottleRule = keyof typeof rules;
/** One thing to count: a rule and whom it counts for. */
export type Claim = readonly [rule: ThrottleRule, key: string];

/** Counts what may happen only so often, in memory. */
export class Throttles {
  #clock: Clock;
  #counts = new Map<string, { count: number; endsAt: Ms }>();

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  /** Counts one more; throws "slow_down" when it is one too many. */
  take(rule: ThrottleRule, key: string): void {
    this.takeAll([[rule, key]]);
  }

  /** Counts one more of each, or none of them and throws, when one is one too many. */
  takeAll(claims: readonly Claim[]): void {
    const now = this.#clock.now();
    const wait = Math.max(...claims.map((claim) => this.#waitFor(claim, now)));
    if (wait > 0) throw new ApiError("slow_down", Math.ceil(wait / second));
    for (const [rule, key] of claims) {
      const name = `${rule} ${key}`;
      const present = this.#counts.get(name);
      if (present && this.#leftOf(present, rule, now) > 0) present.count++;
      else this.#counts.set(name, { count: 1, endsAt: now + rules[rule].within });
    }
  }

  /** Counts one more where there is room for it, and answers whether there was. */
  takeIfFree(rule: ThrottleRule, key: string): boolean {
    if (this.#waitFor([rule, key], this.#clock.now()) > 0) return false;
    this.take(rule, key);
    return true;
  }

  /** Takes back what turned out not to count, such as a right password. */
  giveBack(claims: readonly Claim[]): void {
    for (const [rule, key] of claims) {
      const entry = this.#counts.get(`${rule} ${key}`);
      if (entry && entry.count > 0) entry.count--;
    }
  }

  /** Begins a count anew, and answers what it was. */
  forget(rule: ThrottleRule, key: string): number {
    const name = `${rule} ${key}`;
    const count = this.#counts.get(name)?.count ?? 0;
    this.#counts.delete(name);
    return count;
  }

  /** How long until one more is allowed. */
  #waitFor([rule, key]: Claim, now: Ms): Ms {
    const entry = this.#counts.get(`${rule} ${key}`);
    return entry && entry.count >= rules[rule].times ? this.#leftOf(entry, rule, now) : 0;
  }

  /** How long a count goes on; one that would go on for longer than it can began before the clock was set back. */
  #leftOf({ endsAt }: { endsAt: Ms }, rule: ThrottleRule, now: Ms): Ms {
    const left = endsAt - now;
    return left > rules[rule].within ? 0 : Math.max(0, left);
  }

  cleanUp(): void {
    const now = this.#clock.now();
    for (const [name, entry] of this.#counts) if (entry.endsAt <= now) this.#counts.delete(name);
  }

  reset(): void {
    this.#counts.clear();
  }
}

/**
 * What counts as one client address. Whoever has an IPv6 connection has 2^64 addresses that begin alike, and
 * some proxies add the port to what they forward.
 */
export function clientNetwork(address: string): string {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, "").replace(/^([\d.]+):\d+$/, "$1");
  const ipv6 = plain.replace(/^\[(.*)\](:\d+)?$/, "$1").replace(/%.*$/, "");
  if (!isIPv6(ipv6)) return plain;
  const [start = "", end] = ipv6.split("::");
  const groups = start ? start.split(":") : [];
  if (end !== undefined) {
    const last = end ? end.split(":") : [];
    groups.push(...Array<string>(Math.max(0, 8 - groups.length - last.length)).fill("0"), ...last);
  }
  return groups
    .slice(0, 4)
    .map((group) => Number.parseInt(group, 16).toString(16))
    .join(":");
}
