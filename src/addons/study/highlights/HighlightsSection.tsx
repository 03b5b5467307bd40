import { useState } from "react";
import { requestNotificationPermission } from "../../../cloud/notifications/permission.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import type { AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { HighlightList } from "./HighlightList.tsx";
import { morningTimes } from "./highlightReminders.ts";
import { type MorningTime, morningTime, setMorningTime } from "./morningTime.ts";
import { pushHighlightReminders } from "./pushHighlightReminders.ts";

const options: { value: MorningTime; label: string }[] = [
  { value: "", label: "Off" },
  ...morningTimes.map((time) => ({ value: time, label: `at ${time}` })),
];

interface HighlightsSectionProps {
  context: AddonContext;
  snapshot: WorkspaceSnapshot;
  now: number;
}

/** The passages of the day, and when the first of them arrives as a notification. */
export function HighlightsSection({ context, snapshot, now }: HighlightsSectionProps) {
  const [time, setTime] = useState(() => morningTime(context));
  const choose = async (next: MorningTime) => {
    setTime(next);
    setMorningTime(context, next);
    if (next) await requestNotificationPermission();
    pushHighlightReminders(context);
  };
  return (
    <section className="study-lights">
      <header>
        <h2>Today's highlights</h2>
        <Select
          label="Notify me daily"
          value={time}
          options={options}
          onChange={(next) => void choose(next)}
        />
      </header>
      <HighlightList context={context} snapshot={snapshot} now={now} />
    </section>
  );
}
