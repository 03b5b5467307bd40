/*
 * Shows the first due item in large type and the others as short lines beneath it. `itemsOf`
 * brings a list and a single item into one form, `Hero` works out tone, ring and date for the
 * first, and `LargeLine` sets the figures that `countdownFigures` returns. Nothing is sorted here,
 * so the order of the result decides which item is the large one.
 */
import { Fragment } from "react";
import { cadenceShare, dueText, urgencyTone } from "../../../database/engine/modules/dates/dueText.ts";
import type { DueItem, ModuleResult } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { CountedText } from "../art/CountedText.tsx";
import { OpenButton } from "../art/OpenButton.tsx";
import { ProgressRing } from "../art/ProgressRing.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import { countdownFigures } from "./countdownFigures.ts";
import { DueEntry } from "./DueEntry.tsx";
import { shortDate } from "./dayTexts.ts";
import { toneOf } from "./tone.ts";
import "./dates.css";

/**
 * A result of another shape, or a single one without its item, becomes an empty list, which the
 * tile shows as nothing due.
 */
function itemsOf(result: ModuleResult): DueItem[] {
  if (result.shape === "list") return result.items;
  return result.shape === "item" && result.item ? [result.item] : [];
}

/** How long it is until the next date, and perhaps a few after it. */
export function CountdownTile({ result, data, now, open }: ModuleTileProps) {
  const [first, ...further] = itemsOf(result);
  if (!first) return <p className="tile-empty">{strings.nothingDue}</p>;
  return (
    <div className="countdown-tile">
      <Hero item={first} data={data} now={now} open={open} />
      {further.length > 0 && (
        <ul className="countdown-further">
          {further.map((item) => (
            <DueEntry
              key={item.rowId}
              item={item}
              when={dueText(item, now)}
              tone={urgencyTone(item, data)}
              open={open}
            />
          ))}
        </ul>
      )}
    </div>
  );
}

function Hero({ item, data, now, open }: { item: DueItem } & Pick<ModuleTileProps, "data" | "now" | "open">) {
  // The class name is split from the rest because it has to be joined to the button's own classes;
  // what remains is a colour attribute or nothing.
  const { className, ...color } = toneOf(urgencyTone(item, data));
  // Undefined means that there is no ring at all, whereas a share of 0 still draws one.
  const share = cadenceShare(item);
  // While a range runs, its end is what is counted down to: on the 10th, one from the 9th to the
  // 13th shows the 13th. Without an end the start is used. A locked item shows no date.
  const date = item.status === "in-progress" ? (item.end ?? item.when) : item.when;
  return (
    <OpenButton {...color} className={`tile-opens countdown-hero ${className}`} onClick={() => open(item)}>
      {share !== undefined && <ProgressRing share={share} />}
      <LargeLine {...countdownFigures(item, now, data.options?.units)} />
      <span className="tile-name" dir="auto">
        {item.name}
      </span>
      <span className="tile-faint countdown-date">{item.locked ? "" : shortDate(date)}</span>
    </OpenButton>
  );
}

/**
 * A figure without a unit is a whole text, such as the word for tomorrow, and is set as it is. The
 * unit serves as key, so the units within one line must differ. The spaces between the parts keep
 * them apart as text.
 */
function LargeLine({ figures, word }: ReturnType<typeof countdownFigures>) {
  return (
    <span className="tile-figure countdown-line" data-parts={figures.length}>
      {figures.map(({ figure, unit }) => (
        <Fragment key={unit ?? figure}>
          <span>{unit === undefined ? figure : <CountedText count={figure} unit={unit} />}</span>{" "}
        </Fragment>
      ))}
      {word && <span className="tile-unit">{word}</span>}
    </span>
  );
}
