/*
 * Reads the configuration out of a block's data and draws one of three things in a coloured frame:
 * a choice of kinds when none can be read, a sample with made-up values when the configuration
 * says so, and otherwise the live tile.
 */
import { readModuleConfig } from "../../../database/engine/modules/readModuleConfig.ts";
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { KindChoice } from "./KindChoice.tsx";
import { LiveModule } from "./LiveModule.tsx";
import { SampleTile } from "./SampleTile.tsx";
import "../art/tile.css";
import "./block.css";

interface ModuleBlockProps extends AddonBlockProps {
  context: AddonContext;
}

/** One tile of a dashboard: what its block holds decides on what it is about. */
export function ModuleBlock({ block, context, ...props }: ModuleBlockProps) {
  // Read again on each render, so a stored change of the data switches between the three without
  // any state here.
  const config = readModuleConfig(block.data);
  return (
    <div className="tile" data-color={block.backgroundColor}>
      {!config ? (
        <KindChoice {...props} context={context} />
      ) : config.sample ? (
        <SampleTile config={config} context={context} />
      ) : (
        <LiveModule {...props} blockId={block.id} config={config} context={context} />
      )}
    </div>
  );
}
