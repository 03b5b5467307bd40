import { Dictionary } from "./dictionary.ts";
import { firstTables, textRooms } from "./textRooms.ts";

/*
 * All Arabic texts at once, for tests and for the commands that check them. The interface fetches them by rooms.
 */

const rooms = await Promise.all(Object.values(textRooms).map((fetchRoom) => fetchRoom()));

export const arabicTables = [firstTables, ...rooms].flat();
export const arabicDictionary: Readonly<Record<string, string>> = Object.assign({}, ...arabicTables);

/** Finds the Arabic form of any text of the interface. */
export const inArabic = new Dictionary(...arabicTables).lookup;
