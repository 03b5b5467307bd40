import type { AddonContext } from "../../api/addonApi.ts";
import { highlightReminders } from "./highlightReminders.ts";
import { morningTime } from "./morningTime.ts";

/** Hands the notifications of the next days to Ruvel, in the place of all earlier ones. */
export function pushHighlightReminders(context: AddonContext): void {
  const snapshot = context.workspace.get();
  const time = morningTime(context);
  if (snapshot) context.setReminders(time ? highlightReminders(snapshot.workspace, Date.now(), time) : []);
}
