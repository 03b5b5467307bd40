/*
 * Gathers the tables of one room, which textRooms.ts reads through `tables`.
 */
import { accountTexts } from "../arabic/account.ts";
import { serverErrorTexts } from "../arabic/serverErrors.ts";

export const tables = [accountTexts, serverErrorTexts];
