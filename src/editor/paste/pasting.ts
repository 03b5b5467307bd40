import { lazyCode } from "../../ui/lazyPart.tsx";

/** Makes blocks of a clipboard and puts them on the page. */
export const pasting = lazyCode(() => import("../list/operations/pasteBlocks.ts"), {
  isUrgent: true,
  texts: "none",
});
