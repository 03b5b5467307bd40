import { lazyCode } from "../../ui/lazyPart.tsx";

/** Keeps workspaces in step with the server. Notes on this device are on the screen before it comes. */
export const cloudSync = lazyCode(
  () => import("../../cloud/sync/cloudSync.ts").then((file) => file.cloudSync),
  { isUrgent: true, texts: "none" },
);
