import { localize } from "../../i18n/localize.ts";
import { mayStandIn } from "../../model/kinds/blockKinds.ts";
import type { BlockType } from "../../model/records.ts";
import { findFoldedMatches } from "../../model/searchFolding.ts";
import type { Nesting, SlashEntry } from "../../seams/blockProps.ts";
import type { Slot } from "../../seams/slot.ts";
import { slots } from "../../seams/slots.ts";
import { editorKindOf, kindOfEntry } from "../kinds/editorKinds.ts";
import { surroundingsOf } from "../list/nesting.ts";
import { type SlashType, slashCommands } from "./slashCommands.ts";

/** What entries need that make no block of a kind of their own. */
const actionRooms: { readonly [Entry in SlashType]?: Slot<unknown> } = {
  ai: slots.writingHelp,
  dictate: slots.voice,
  dictatePolished: slots.voice,
  meeting: slots.voice,
  "gallery:layouts": slots.moduleGallery,
  "gallery:modules": slots.moduleGallery,
};

/** Whether the room that an entry needs is there. */
function isBuilt(entry: string, kind: BlockType | undefined): boolean {
  const room = kind ? editorKindOf({ type: kind }).room : actionRooms[entry as SlashType];
  return !room || room.value !== undefined;
}

interface SlashPlace {
  canCreatePages: boolean;
  canMoveBlocks: boolean;
  nesting?: Nesting;
  /** A column stands somewhere above. */
  inColumn?: boolean;
}

/** Keywords are English; in other languages the words of the description take their place. */
function isAbout({ keywords, description }: SlashEntry, wanted: string): boolean {
  const translated = localize(description);
  if (keywords.toLowerCase().includes(wanted)) return true;
  return translated !== description && findFoldedMatches(translated, wanted, 1).length > 0;
}

/** The entries for a query: those whose label holds it first, then those with a keyword that does. */
export function slashItems(query: string, place: SlashPlace): SlashEntry[] {
  const around = surroundingsOf(place);
  const isOffered = ({ type }: SlashEntry) => {
    if (type === "page" && !place.canCreatePages) return false;
    if (type === "moveto" && !place.canMoveBlocks) return false;
    if (type === "gallery:modules" && !slots.hasModules.value?.()) return false;
    const kind = kindOfEntry(type);
    const made = type === "gallery:layouts" ? "columns" : kind;
    return isBuilt(type, kind) && (!made || mayStandIn({ type: made }, around));
  };
  const entries = [...slashCommands, ...(slots.addonEntries.value?.() ?? [])].filter(isOffered);
  const wanted = query.trim().toLowerCase();
  if (!wanted) return entries;
  // People search for the name that they see.
  const isNamed = ({ label }: SlashEntry) =>
    label.toLowerCase().includes(wanted) || findFoldedMatches(localize(label), wanted, 1).length > 0;
  return [
    ...entries.filter(isNamed),
    ...entries.filter((entry) => !isNamed(entry) && isAbout(entry, wanted)),
  ];
}
