import { blockKinds } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { editorKindOf, kindOfEntry } from "../kinds/editorKinds.ts";

/** The block that an entry of the slash menu, or a choice of "Turn into", stands for. */
export function createBlockFromMenu(entry: string): Block {
  const type = kindOfEntry(entry);
  if (type === "addon") {
    const [, addon = "", kind = ""] = entry.split(":");
    return { ...blockKinds.addon.make(), addon, kind };
  }
  const makers: Record<string, (() => Block) | undefined> = (type && editorKindOf({ type }).entries) || {};
  return makers[entry]?.() ?? createBlock();
}
