import { localize } from "../../i18n/localize.ts";
import { isTextKind } from "../../model/kinds/blockKinds.ts";
import type { BlockType } from "../../model/records.ts";
import { findFoldedMatches } from "../../model/searchFolding.ts";
import type { Nesting, SlashEntry } from "../../seams/blockProps.ts";
import { slots } from "../../seams/slots.ts";
import { blockKindComponent } from "../kinds/kindComponents.ts";
import { slashCommands } from "./slashCommands.ts";

/** What may not stand anywhere below a column, and what may not stand among nested blocks. */
const columnHiddenKinds: readonly string[] = ["database", "columns2", "columns3", "gallery:layouts"];
const toggleHiddenKinds: readonly string[] = ["database"];

/** Entries that act on the block instead of changing its kind. */
export const blockActionKinds: readonly string[] = [
  "duplicate",
  "moveto",
  "delete",
  "inlineEquation",
  "emoji",
  "dictate",
  "dictatePolished",
  "meeting",
  "ai",
];

const alwaysThere = [
  "divider",
  "columns2",
  "columns3",
  "inlineEquation",
  "emoji",
  "duplicate",
  "moveto",
  "delete",
];
const recordOf: Record<string, BlockType> = {
  bookmark: "embed",
  pdf: "file",
  video: "file",
  audio: "file",
  voice: "file",
};

/** Whether the part of the product that an entry needs is there. */
function isBuilt(type: string): boolean {
  if (isTextKind(type) || alwaysThere.includes(type) || type.startsWith("addon:")) return true;
  switch (type) {
    case "ai":
      return slots.writingHelp.value === true;
    case "database":
    case "view":
      return slots.database.value !== undefined;
    case "dictate":
    case "dictatePolished":
    case "meeting":
      return slots.voice.value !== undefined;
    case "gallery:layouts":
    case "gallery:modules":
      return slots.moduleGallery.value !== undefined;
    default:
      return blockKindComponent(recordOf[type] ?? (type as BlockType)) !== undefined;
  }
}

interface SlashPlace {
  canCreatePages: boolean;
  canMoveBlocks: boolean;
  nesting?: Nesting;
  /** A column stands somewhere above. */
  inColumn?: boolean;
}

/** The entries for a query: those whose label holds it first, then those with a keyword that does. */
export function slashItems(query: string, place: SlashPlace): SlashEntry[] {
  const hidden = new Set([
    ...(place.nesting === "column" || place.inColumn ? columnHiddenKinds : []),
    ...(place.nesting === "toggle" ? toggleHiddenKinds : []),
    ...(place.canCreatePages ? [] : ["page"]),
    ...(place.canMoveBlocks ? [] : ["moveto"]),
  ]);
  const entries = [...slashCommands, ...(slots.addonEntries.value?.() ?? [])].filter(
    (entry) => !hidden.has(entry.type) && isBuilt(entry.type),
  );
  const wanted = query.trim().toLowerCase();
  if (!wanted) return entries;
  // People search for the name that they see.
  const isNamed = ({ label }: SlashEntry) =>
    label.toLowerCase().includes(wanted) || findFoldedMatches(localize(label), wanted, 1).length > 0;
  return [
    ...entries.filter(isNamed),
    ...entries.filter((entry) => !isNamed(entry) && entry.keywords.toLowerCase().includes(wanted)),
  ];
}
