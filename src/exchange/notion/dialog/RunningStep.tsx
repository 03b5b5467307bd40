/*
 * Shows a run from the latest progress that the hook passes down: a bar, a line of counts and,
 * while uploads have to wait, a countdown. The numbers change with the props; only the countdown
 * has a clock of its own, which lasts as long as `waitingUntil` is set.
 */
import { Clock } from "lucide-react";
import { useEffect, useState } from "react";
import type { Time } from "../../../model/records.ts";
import { formatImportSize } from "../archive/importTexts.ts";
import type { ImportProgress } from "../run/runNotionImport.ts";
import { formatCountdown, pluralize } from "./countedWords.ts";
import { Facts } from "./Facts.tsx";
import { ImportBar } from "./ImportBar.tsx";

/** How far the import is. */
export function RunningStep({
  progress: { phase, readBytes, totalBytes, pages, images, files },
  waitingUntil,
}: {
  progress: ImportProgress;
  waitingUntil: Time | null;
}) {
  // With a total of 0 the division would give NaN, so that case counts as 0%. Reading 1 of 3 MB
  // gives 33, and more bytes read than expected stay at 100. The bar is drawn at 2 or more, so
  // that a start is visible.
  const percent = totalBytes > 0 ? Math.min(100, Math.round((readBytes / totalBytes) * 100)) : 0;
  const isBuilding = phase === "building";
  return (
    <>
      <ImportBar isRunning label="Import" percent={percent} drawn={isBuilding ? 100 : Math.max(2, percent)} />
      <p className="import-status">
        {isBuilding ? (
          "Building pages…"
        ) : (
          <>
            <Facts
              facts={[
                `Reading ${formatImportSize(readBytes)} of ${formatImportSize(totalBytes)}`,
                pluralize(pages, "page"),
                pluralize(images, "picture"),
                ...(files > 0 ? [pluralize(files, "file")] : []),
              ]}
            />
            {" saved"}
          </>
        )}
      </p>
      {waitingUntil !== null && <UploadWait until={waitingUntil} />}
    </>
  );
}

/** Counts down to the moment from which the server takes uploads again. */
function UploadWait({ until }: { until: Time }) {
  // Passed as a function, so the clock is read on the first render only.
  const [now, setNow] = useState(Date.now);
  // A new `now` each second redraws the text. Once the moment has passed, `formatCountdown` stays
  // at "0:00" until the parent takes this away, which also clears the timer.
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return (
    <p className="import-wait">
      <Clock size={16} aria-hidden="true" />
      <span>
        {` The server takes a limited number of uploads at a time. Saving pictures resumes in ${formatCountdown(until, now)}; keep this window open.`}
      </span>
    </p>
  );
}
