import { lookup } from "node:dns";
import type { LookupFunction } from "node:net";
import { isPublicAddress } from "../../../server/frame/publicAddress.ts";

export class ClosedAddress extends Error {}

/** Finds the address of a name for a connection, which then goes to the very address that was checked. */
export const lookupPublic: LookupFunction = (name, options, done) => {
  lookup(name, { ...options, all: true }, (error, found) => {
    if (error) return done(error, "", 0);
    const [first] = found;
    if (!first || !found.every(({ address }) => isPublicAddress(address)))
      return done(new ClosedAddress("That address is not open to everybody"), "", 0);
    if (options.all) done(null, found);
    else done(null, first.address, first.family);
  });
};
