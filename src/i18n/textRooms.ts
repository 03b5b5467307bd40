import { firstScreenTexts } from "./arabic/firstScreen.ts";
import { syncTexts } from "./arabic/sync.ts";

type Tables = readonly Readonly<Record<string, string>>[];

/** The Arabic texts that are there before anything is drawn. */
export const firstTables: Tables = [firstScreenTexts, syncTexts];

/**
 * The texts of the interface that come later: every late part waits for all of them. The first three rooms are
 * small, for parts that may stand on the first screen and say that they need nothing else.
 */
const interfaceRooms = {
  /** Blocks that are no text, and what else stands on some pages only. */
  page: () => import("./rooms/page.ts").then((room): Tables => room.tables),
  /** Signing in, and what the server answers. */
  account: () => import("./rooms/account.ts").then((room): Tables => room.tables),
  /** Pages and records that people begin with. */
  starter: () => import("./arabic/model.ts").then((room): Tables => [room.modelTexts]),
  ai: () => import("./rooms/ai.ts").then((room): Tables => room.tables),
  rest: () => import("./rooms/rest.ts").then((room): Tables => room.tables),
};

/** Texts of an add-on come with the add-on of that name. */
const addonRooms = {
  modules: () => import("./arabic/addonTexts/modules.ts").then((room): Tables => [room.moduleTexts]),
  graph: () => import("./arabic/addonTexts/graph.ts").then((room): Tables => [room.graphTexts]),
  study: () => import("./arabic/addonTexts/study.ts").then((room): Tables => [room.studyTexts]),
  whiteboard: () =>
    import("./arabic/addonTexts/whiteboard.ts").then((room): Tables => [room.whiteboardTexts]),
};

export const textRooms = {
  ...interfaceRooms,
  ...addonRooms,
  /** Terms, privacy and the page of downloads, which are pages of their own. */
  documents: () => import("./arabic/documents.ts").then((room): Tables => [room.documentTexts]),
};

export type TextRoom = keyof typeof textRooms;

const isRoom = (name: string): name is TextRoom => Object.hasOwn(textRooms, name);

/** The rooms that a wish stands for; a name that no room has needs nothing. */
export const roomsFor = (wish?: string): readonly TextRoom[] =>
  wish === undefined ? (Object.keys(interfaceRooms) as TextRoom[]) : isRoom(wish) ? [wish] : [];
