import type { AddonContext, Registration } from "../api/addonApi.ts";
import { DrawingBlock } from "./DrawingBlock.tsx";
import type { DrawingData } from "./drawingData.ts";
import "./whiteboard.css";

declare global {
  interface Window {
    /** Where the published editor looks for its fonts. */
    EXCALIDRAW_ASSET_PATH?: string | string[];
  }
}

/** Lets pages hold drawings. */
export function activateDrawingAddon(context: AddonContext): Registration {
  window.EXCALIDRAW_ASSET_PATH = context.assetUrl("");
  return context.registerBlock<DrawingData>("drawing", {
    // biome-ignore lint/correctness/noComponentHookFactories: made once each time the add-on is turned on
    Render: (props) => <DrawingBlock {...props} context={context} />,
  });
}

export default activateDrawingAddon;
