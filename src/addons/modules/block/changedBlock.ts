/*
 * Applies a change to the configuration in a block's data and works out the searchable text from
 * the outcome, so that both are stored together and agree.
 */
import { readModuleConfig } from "../../../database/engine/modules/readModuleConfig.ts";
import { moduleBlockText } from "../../../database/engine/modules/sources/sourceTitle.ts";
import type { AddonBlockContent, AddonBlockOf, AddonContext } from "../../api/addonApi.ts";
import type { ConfigChange } from "../configChanges.ts";
import { kindLabel } from "./galleryItems.ts";

/** What a change to a tile makes of its block, the text that search finds included. */
export function changedBlock(
  { data }: Pick<AddonBlockOf<unknown>, "data">,
  change: ConfigChange,
  context: Pick<AddonContext, "manifest" | "workspace">,
): AddonBlockContent {
  const config = readModuleConfig(data);
  // Data that cannot be read gives empty content, and the change is not run.
  if (!config) return {};
  const next = { ...change(config), v: 1 };
  const label = kindLabel(context, next.module);
  return { data: next, text: moduleBlockText(next, context.workspace.get(), label) };
}
