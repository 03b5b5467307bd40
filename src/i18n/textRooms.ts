import { commonTexts } from "./arabic/common.ts";
import { firstScreenTexts } from "./arabic/firstScreen.ts";
import { storeTexts } from "./arabic/store.ts";
import { syncTexts } from "./arabic/sync.ts";
import type { TextWish } from "./lateTexts.ts";

type Tables = readonly Readonly<Record<string, string>>[];

/** The Arabic texts that are there before anything is drawn. */
export const firstTables: Tables = [firstScreenTexts, commonTexts, storeTexts, syncTexts];

/**
 * The other Arabic texts, by the parts of the interface that show them. They are fetched with the code of these
 * parts (`lazyPart`), and all of them in idle moments. A text stands in one table only.
 */
export const textRooms = {
  /** Menus, panels and dialogs. */
  menus: () => import("./rooms/menus.ts").then((room): Tables => room.tables),
  /** Blocks that are no text, and what else stands on some pages only. */
  blocks: () => import("./rooms/blocks.ts").then((room): Tables => room.tables),
  databases: () => import("./rooms/databases.ts").then((room): Tables => room.tables),
  formula: () => import("./arabic/formula.ts").then((room): Tables => [room.formulaTexts]),
  account: () => import("./arabic/account.ts").then((room): Tables => [room.accountTexts]),
  messages: () => import("./arabic/messages.ts").then((room): Tables => [room.messageTexts]),
  /** Moving pages between workspaces, backups, imports and sharing. */
  exchange: () => import("./arabic/exchange.ts").then((room): Tables => [room.exchangeTexts]),
  notionImport: () => import("./arabic/notionImport.ts").then((room): Tables => [room.notionImportTexts]),
  /** The add-on host, and what the add-ons of this repository say. */
  addons: () => import("./arabic/addons.ts").then((room): Tables => [room.addonTexts]),
  /** Pages and records that people begin with. */
  starter: () => import("./arabic/model.ts").then((room): Tables => [room.modelTexts]),
  serverErrors: () => import("./arabic/serverErrors.ts").then((room): Tables => [room.serverErrorTexts]),
  /** Terms, privacy and the page of downloads. */
  documents: () => import("./arabic/documents.ts").then((room): Tables => [room.documentTexts]),
};

export type TextRoom = keyof typeof textRooms;

export const everyRoom = Object.keys(textRooms) as readonly TextRoom[];

/** What the rooms of most parts say: these wait for all of it. */
export const sharedRooms: readonly TextRoom[] = ["menus", "blocks", "account", "messages"];

/** The rooms that a part waits for. */
export const roomsFor = ({ onlyTexts, moreTexts = [] }: TextWish): readonly TextRoom[] =>
  onlyTexts ?? [...sharedRooms, ...moreTexts];
