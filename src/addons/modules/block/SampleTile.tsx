/*
 * Draws a tile without reading any notes: the module picks both the renderer and the made-up
 * result. The callbacks for opening things do nothing, so a press on a sample leads nowhere.
 */
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import { sampleModuleResult } from "../../../database/engine/modules/sampleResult.ts";
import { localize } from "../../../i18n/localize.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { useTicker } from "../../api/useTicker.ts";
import { tickerPrecision } from "../art/tickerPrecision.ts";
import { moduleRenderers } from "../figures/moduleRenderers.ts";
import { kindLabel } from "./galleryItems.ts";

interface SampleTileProps {
  config: ModuleConfig;
  context: AddonContext;
}

const leadNowhere = { open() {}, openPage() {}, openRecord() {} };

/** A tile with made-up values. */
export function SampleTile({ config, context }: SampleTileProps) {
  const { module } = config;
  // One moment serves both the made-up result and the renderer, so the values and the time they
  // are shown against agree.
  const now = useTicker(tickerPrecision(module));
  const Tile = moduleRenderers[module];
  return (
    <Tile
      {...leadNowhere}
      result={sampleModuleResult(module, now)}
      data={config}
      now={now}
      label={localize(kindLabel(context, module))}
      resolveImage={async (reference) => reference}
    />
  );
}
