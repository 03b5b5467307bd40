import { lazyCode } from "../../ui/lazyPart.tsx";

/** What the menus of blocks offer, with its icons: nobody sees any of it before the first screen stands. */
export const menuEntries = lazyCode(
  async () => {
    const [slash, choices] = await Promise.all([
      import("./slashItems.ts"),
      import("../list/operations/blockChoices.ts"),
    ]);
    return { ...slash, ...choices };
  },
  { isUrgent: true },
);
