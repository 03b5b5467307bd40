/*
 * Gathers three tables, which the `page` entry of textRooms.ts imports on demand.
 */
import { editorKindTexts } from "../arabic/editorKinds.ts";
import { pagePartTexts } from "../arabic/pageParts.ts";
import { storeTexts } from "../arabic/store.ts";

export const tables = [editorKindTexts, pagePartTexts, storeTexts];
