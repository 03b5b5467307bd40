import { lazyCode } from "../ui/lazyPart.tsx";

/** The pages with which notes begin; whoever has some never needs them. */
export const starter = lazyCode(() => import("../model/starter/starterWorkspace.ts"), {
  texts: "starter",
});
