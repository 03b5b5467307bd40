import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { AddonContext } from "../../api/addonApi.ts";

const pushing = lazyCode(() => import("./pushHighlightReminders.ts"));

const pause = 3000;
const hour = 3_600_000;

/** Keeps the daily notifications as the notes are, for those who want any. The answer ends that. */
export function scheduleHighlightReminders(context: AddonContext): () => void {
  let wasWanted = false;
  const push = () => {
    // As `morningTime.ts` keeps it, whose code comes later. Once turned off, they end in every workspace.
    wasWanted ||= Boolean(context.storage.get("morning"));
    if (!wasWanted) return;
    pushing.fetch().then(
      ({ pushHighlightReminders }) => pushHighlightReminders(context),
      // The next change or hour brings another try.
      () => {},
    );
  };
  let timer = setTimeout(push, pause);
  const hourly = setInterval(push, hour);
  const endChanges = context.workspace.subscribe(() => {
    clearTimeout(timer);
    timer = setTimeout(push, pause);
  });
  return () => {
    clearTimeout(timer);
    clearInterval(hourly);
    endChanges();
  };
}
