import { lazyCode } from "../../../ui/lazyPart.tsx";

/** What selects blocks with a press, and what keys do to selected ones. */
export const selecting = lazyCode(
  async () => {
    const [box, text, actions] = await Promise.all([
      import("./marquee.ts"),
      import("./textDrag.ts"),
      import("./selectionActions.ts"),
    ]);
    return { ...box, ...text, ...actions };
  },
  { isUrgent: true, texts: "none" },
);
