import { ApiError } from "../frame/apiError.ts";

const longestName = 80;
const longestAddress = 254;
/**
 * Without the characters by which mail programs write comments, groups and lists around an address, without
 * dots that they read as others, and without invisible ones, which make it look like somebody else's.
 */
const addressPart = String.raw`[^\s\p{Cc}\p{DI}\u3002\uff0e\uff61@<>()[\]:;,"\\]+`;
const addressPattern = new RegExp(`^${addressPart}@${addressPart}$`, "u");
const invisible = /[\s\p{Cc}\p{DI}]/gu;

/** A trimmed name of a person or workspace; throws when nobody could see it, or when it is too long. */
export function readName(text: string): string {
  const name = text.trim();
  if (!name.replace(invisible, "") || [...name].length > longestName) throw new ApiError("bad_name");
  return name;
}

/** An e-mail address in the one form in which addresses are kept and compared. */
export function readAddress(text: string): string {
  const address = text.trim().toLowerCase();
  if (address.length > longestAddress || !addressPattern.test(address)) {
    throw new ApiError("bad_email");
  }
  return address;
}
