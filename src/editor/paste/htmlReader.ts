import { lazyCode } from "../../ui/lazyPart.tsx";

/**
 * Reads the HTML of a clipboard. It knows a good deal about other programs, so its code comes after the
 * first screen; until then only plain text can be read.
 */
export const htmlReader = lazyCode(
  async () => {
    const [blocks, cells] = await Promise.all([
      import("./parsePastedBlocks.ts"),
      import("./clippedCells.ts"),
    ]);
    return { ...blocks, ...cells };
  },
  { isUrgent: true },
);
