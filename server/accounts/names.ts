import { ApiError } from "../frame/apiError.ts";

const longestName = 80;
const longestAddress = 254;
/** Without the characters by which mail programs write comments, groups and lists around an address. */
const addressPattern = /^[^\s\p{Cc}@<>()[\]:;,"\\]+@[^\s\p{Cc}@<>()[\]:;,"\\]+$/u;

/** A trimmed name of a person or workspace; throws when it is blank or too long. */
export function readName(text: string): string {
  const name = text.trim();
  if (!name || [...name].length > longestName) throw new ApiError("bad_name");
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
