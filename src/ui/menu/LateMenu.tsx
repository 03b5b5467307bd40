import { lazyPart } from "../lazyPart.tsx";

/** `FloatingMenu` for what stands on the first screen, which has none open. */
export const LateMenu = lazyPart(() => import("./FloatingMenu.tsx").then((file) => file.FloatingMenu), {
  isUrgent: true,
  texts: "none",
});
