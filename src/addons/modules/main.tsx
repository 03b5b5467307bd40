import { lazyPart } from "../../ui/lazyPart.tsx";
import type { Activate } from "../api/addonApi.ts";

const ModuleBlock = lazyPart(() => import("./block/ModuleBlock.tsx").then((file) => file.ModuleBlock));

/** Lets pages hold the tiles of dashboards. What draws them comes with the first tile that is shown. */
const activateModules: Activate = (context) =>
  context.registerBlock("module", {
    // biome-ignore lint/correctness/noComponentHookFactories: made once each time the add-on is turned on
    Render: (props) => <ModuleBlock {...props} context={context} />,
  });

export default activateModules;
