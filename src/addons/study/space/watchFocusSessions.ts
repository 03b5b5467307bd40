import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { AddonContext } from "../../api/addonApi.ts";

const recall = lazyCode(() => import("./handleFocusEnd.ts"));

/** Counts focus times in the notes of spaces, and asks what is remembered of them. The answer ends that. */
export function watchFocusSessions(context: AddonContext): () => void {
  let isOn = true;
  const registration = context.onFocusEnd(async (summary) => {
    const { handleFocusEnd } = await recall.fetch();
    if (isOn) handleFocusEnd(context, summary);
  });
  return () => {
    isOn = false;
    registration.dispose();
    recall.part?.closeRecallLayer();
  };
}
