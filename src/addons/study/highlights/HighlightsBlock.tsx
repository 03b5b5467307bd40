import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { useTicker } from "../../api/useTicker.ts";
import { screenPeriod } from "../screenPeriod.ts";
import { HighlightList } from "./HighlightList.tsx";

/** The passages of the day on a page. */
export function HighlightsBlock({
  context,
  readOnly,
}: Pick<AddonBlockProps, "readOnly"> & { context: AddonContext }) {
  const snapshot = useSnapshot(context, screenPeriod);
  const now = useTicker("day");
  if (!snapshot) return <div className="study-lights" />;
  const today = now.toLocaleDateString(undefined, { weekday: "long", day: "numeric", month: "long" });
  return (
    <section className="study-lights study-lights-block">
      <header>
        <h2>Today's highlights</h2>
        <span translate="no">{today}</span>
      </header>
      <HighlightList context={context} snapshot={snapshot} now={now.getTime()} readOnly={readOnly} />
    </section>
  );
}
