import { currentUserId } from "../../model/people.ts";
import type { Signature } from "../engine/rows/stampRow.ts";

/** For what the person at this device changes at this moment. */
export const ownSignature = (): Signature => ({ userId: currentUserId(), now: Date.now() });
