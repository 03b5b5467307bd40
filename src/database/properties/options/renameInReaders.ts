/*
 * Carries the new name of an option into the blocks that filter or count by it. Linked views are
 * handled in renameInReader itself, while module tiles go on to renameInTile. What the rename does
 * not touch comes back as the same object, so a caller can tell by identity that nothing changed.
 */
import { mapShared } from "../../../model/mapShared.ts";
import type { Block } from "../../../model/records.ts";
import type { ModuleConfig } from "../../engine/modules/moduleConfig.ts";
import { readModuleConfig } from "../../engine/modules/readModuleConfig.ts";
import { renameInFilters } from "../../engine/properties/tagOptions.ts";

interface OptionRename {
  databaseId: string;
  propertyId: string;
  from: string;
  to: string;
}

function renameInTile(config: ModuleConfig, { databaseId, propertyId, from, to }: OptionRename) {
  const { source, roles, narrow, options } = config;
  if (source?.kind !== "database" || source.databaseId !== databaseId) return config;
  const rules = narrow && renameInFilters(narrow, propertyId, from, to);
  const before = options?.doneValues;
  // These words name options of the property in the done role, so another role leaves them alone.
  // From "Shipped" to "Sent", ["Paid", "Shipped"] becomes ["Paid", "Sent"].
  const doneValues =
    before && roles?.done === propertyId ? mapShared(before, (word) => (word === from ? to : word)) : before;
  if (rules === narrow && doneValues === before) return config;
  return {
    ...config,
    ...(rules && { narrow: rules }),
    ...(doneValues && { options: { ...options, doneValues } }),
  };
}

/** A linked view of a database, or a tile that reads it, with an option as it is called now. */
export function renameInReader(block: Block, rename: OptionRename): Block {
  if (block.type === "view" && block.databaseId === rename.databaseId) {
    const layout = renameInFilters(block.layout, rename.propertyId, rename.from, rename.to);
    return layout === block.layout ? block : { ...block, layout };
  }
  if (block.type !== "addon" || block.addon !== "modules") return block;
  const config = readModuleConfig(block.data);
  const renamed = config && renameInTile(config, rename);
  // Data that gives no config passes through && as it is, so both sides are equal and the block
  // stays.
  return renamed === config ? block : { ...block, data: renamed };
}
