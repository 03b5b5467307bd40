/*
 * Shows a single number that moves to its new value, its label, and the change since an earlier
 * value in percent. `NumberTile` decides which parts there are, `MovingNumber` writes the figure,
 * and `Change` writes what `changeOf` has worked out.
 */
import { formatColumnNumber } from "../../../database/engine/cells/numberFormat.ts";
import type { ResultOf } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { lettersOf } from "../art/lettersOf.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import { useAnimatedNumber } from "../art/useAnimatedNumber.ts";
import type { ModuleTileProps } from "../tileProps.ts";
import { roundFigure } from "./roundFigure.ts";
import "./figures.css";

/** One figure, and how it changed. */
export function NumberTile({ result, data, label, open }: ModuleTileProps) {
  // Another shape leaves all three undefined; the tile then shows the text for no value but can
  // still be opened.
  const { value, previous, format }: Partial<ResultOf<"number">> = result.shape === "number" ? result : {};
  // Tested by type, so that 0 counts as a value.
  const hasValue = typeof value === "number";
  return (
    <OpenButton className="tile-opens number-tile" onClick={() => open()}>
      {hasValue ? (
        <MovingNumber value={value} format={format} />
      ) : (
        <span className="tile-figure">{strings.noValue}</span>
      )}
      <span className="tile-name" dir="auto">
        {label}
      </span>
      {hasValue && previous ? (
        <Change percent={changeOf(value, previous)} period={data.options?.compare} />
      ) : null}
    </OpenButton>
  );
}

/**
 * The style is taken from the final text, not from the moving one, so it stays the same while the
 * number runs.
 */
function MovingNumber({ value, format }: { value: number } & Pick<ResultOf<"number">, "format">) {
  const shown = useAnimatedNumber(value);
  const textOf = (number: number) => formatColumnNumber(roundFigure(number), format);
  return (
    <span className="tile-figure" style={lettersOf(textOf(value))}>
      {textOf(shown)}
    </span>
  );
}

/**
 * Dividing by the absolute value keeps the sign right below zero: from -50 to -25 is 50, a rise.
 * The caller leaves the change out if the earlier value is 0 or missing, so nothing is divided by
 * zero.
 */
const changeOf = (value: number, previous: number) =>
  Math.round(((value - previous) / Math.abs(previous)) * 100);

/**
 * The arrow stands in for the minus sign: -20 is written as ▼ 20%.
 */
function Change({ percent, period }: { percent: number; period: string | undefined }) {
  const isDown = percent < 0;
  return (
    <span className="number-change">
      <b className={isDown ? "tile-urgent" : undefined}>{`${isDown ? "▼" : "▲"} ${Math.abs(percent)}%`}</b>{" "}
      {period && <span>{strings.vsPrevious(period)}</span>}
    </span>
  );
}
