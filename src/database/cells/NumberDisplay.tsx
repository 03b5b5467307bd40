import type { CSSProperties } from "react";
import type { Column } from "../../model/records.ts";
import { formatColumnNumber, numberFraction } from "../engine/cells/numberFormat.ts";
import "./numberDisplay.css";

export interface NumberDisplayProps {
  value: number;
  /** The property whose settings say how its numbers show. */
  column: Pick<Column, "number">;
}

const ringRadius = 7;
const ringLength = 2 * Math.PI * ringRadius;

/** A number as text, with a bar or a ring that fills towards its goal where the property asks for one. */
export function NumberDisplay({ value, column: { number: settings } }: NumberDisplayProps) {
  const text = formatColumnNumber(value, settings);
  const { showAs = "number", color = "blue", showValue = true } = settings ?? {};
  if (showAs === "number") {
    return (
      <span className="number-text" translate="no" dir="auto">
        {text}
      </span>
    );
  }
  const fraction = numberFraction(value, settings);
  // As wide as the goal, so that the bars of a column begin in one line.
  const goal = formatColumnNumber(settings?.divideBy || 100, settings);
  return (
    <span
      className="number-meter"
      data-color={color}
      role="meter"
      aria-valuemin={0}
      aria-valuemax={1}
      aria-valuenow={fraction}
      aria-valuetext={text}
      aria-label={text}
      translate="no"
      style={{ "--goal-width": `${goal.length + 1}ch` } as CSSProperties}
    >
      {showValue && (
        <span className="number-text" dir="auto">
          {text}
        </span>
      )}
      {showAs === "bar" ? (
        <span className="number-bar" style={{ "--filled": `${fraction * 100}%` } as CSSProperties} />
      ) : (
        <svg className="number-ring" viewBox="0 0 18 18" width={18} height={18} aria-hidden="true">
          <circle cx={9} cy={9} r={ringRadius} />
          {fraction > 0 && (
            <circle
              className="number-ring-filled"
              cx={9}
              cy={9}
              r={ringRadius}
              strokeDasharray={`${fraction * ringLength} ${ringLength}`}
              transform="rotate(-90 9 9)"
            />
          )}
        </svg>
      )}
    </span>
  );
}
