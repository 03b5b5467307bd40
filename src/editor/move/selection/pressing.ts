import { lazyCode } from "../../../ui/lazyPart.tsx";

/** What a press that selects blocks goes on with. */
export const pressing = lazyCode(
  async () => {
    const [box, text] = await Promise.all([import("./marquee.ts"), import("./textDrag.ts")]);
    return { ...box, ...text };
  },
  { isUrgent: true, texts: "none" },
);
