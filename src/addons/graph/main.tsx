import { lazyPart } from "../../ui/lazyPart.tsx";
import type { Activate } from "../api/addonApi.ts";
import type { ConnectionsData } from "./view/ConnectionsBlock.tsx";
import type { GraphParams } from "./view/GraphView.tsx";

const GraphView = lazyPart(() => import("./view/GraphView.tsx").then((file) => file.GraphView));
const ConnectionsBlock = lazyPart(() =>
  import("./view/ConnectionsBlock.tsx").then((file) => file.ConnectionsBlock),
);

/** Shows how pages hang together: all of them, or those around one. What draws them comes when it is first shown. */
const activateGraph: Activate = (context) => {
  const registrations = [
    context.registerView<GraphParams>("graph", {
      title: "Graph",
      icon: "assets/icon.svg",
      keys: "Mod+G",
      keywords: "graph map network links connections backlinks mind",
      // biome-ignore lint/correctness/noComponentHookFactories: made once each time the add-on is turned on
      Render: (props) => <GraphView {...props} context={context} />,
    }),
    context.registerBlock<ConnectionsData>("local", {
      // biome-ignore lint/correctness/noComponentHookFactories: as above
      Render: (props) => <ConnectionsBlock {...props} context={context} />,
    }),
  ];
  return () => {
    for (const registration of registrations) registration.dispose();
  };
};

export default activateGraph;
