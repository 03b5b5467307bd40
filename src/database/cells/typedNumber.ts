import { readNumber } from "../engine/reading/readNumber.ts";
import { regionOf } from "../engine/reading/region.ts";

/** The number that a field holds for this text; nothing when it says none. */
export const readTypedNumber = (typed: string, region = regionOf()): number | "" | undefined =>
  typed.trim() === "" ? "" : readNumber(typed, region);
