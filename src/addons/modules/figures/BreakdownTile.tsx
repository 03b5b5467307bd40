/*
 * Shows how a total divides into groups: the first group's percentage in large type, a ring of
 * coloured arcs, and a legend with bars. `withShares` gives each group its colour, its share and
 * the place where its arc begins, and `Donut` and `Legend` both draw from that, so their colours
 * agree. The order of the groups is kept throughout, and the whole tile is one button.
 */
import { otherGroupKey, type ResultGroup } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import type { ColorName } from "../../../model/colors.ts";
import { lettersOf } from "../art/lettersOf.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import { ShareBar } from "../art/ShareBar.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import { roundFigure } from "./roundFigure.ts";
import "./figures.css";

/** For groups without a colour of their own, by their place. */
export const breakdownPalette: readonly ColorName[] = ["blue", "green", "orange", "purple", "pink", "gray"];

/**
 * The group with `otherGroupKey` is gray even if it has a colour. Other groups keep their own, or
 * take one by place, beginning again after six: the seventh is blue like the first.
 */
const colorOf = ({ key, color }: ResultGroup, index: number): ColorName | undefined =>
  key === otherGroupKey ? "gray" : (color ?? breakdownPalette[index % breakdownPalette.length]);

interface ToneGroup extends ResultGroup {
  /** In percent of all groups. */
  share: number;
  /** The shares before it. */
  start: number;
}

/**
 * Values of 5, 3 and 2 with a total of 10 get shares of 50, 30 and 20 and starts of 0, 50 and 80.
 * The start is stored before the share is added, so each arc begins where the last one ended.
 */
function withShares(groups: readonly ResultGroup[], total: number): ToneGroup[] {
  let start = 0;
  return groups.map((group, index) => {
    const share = (group.value / total) * 100;
    const color = colorOf(group, index);
    const shown = { ...group, ...(color && { color }), share, start };
    start += share;
    return shown;
  });
}

/** How rows divide among the values of a property. */
export function BreakdownTile({ result, label, open }: ModuleTileProps) {
  if (result.shape !== "groups") return null;
  const groups = withShares(result.groups, result.total);
  const [first] = groups;
  // Dividing by a total of 0 gives no usable shares, so they must not get past this line.
  if (!first || result.total === 0) return <p className="tile-empty">{strings.nothingToShow}</p>;
  return (
    <OpenButton className="tile-opens breakdown-tile" onClick={() => open()}>
      <span className="breakdown-top">
        <span className="tile-figure">{`${Math.round(first.share)}%`}</span>
        <span className="tile-quiet tile-name" dir="auto">
          {first.label}
        </span>
      </span>
      <Donut groups={groups} total={result.total} label={label} />
      <Legend groups={groups} largest={first.value} />
    </OpenButton>
  );
}

/** A circumference of 100, so that a dash is as long as its percentage. */
const circle = { cx: 21, cy: 21, r: 15.915 };
/**
 * Taken off the end of each arc to part it from the next: a share of 30 is drawn 29.4 long. A
 * share below the gap is drawn with length 0, since a dash may not be negative.
 */
const gap = 0.6;

/**
 * The negative offset moves an arc forward to its start, and the rotation puts the beginning at
 * the top, because a circle in SVG begins at the right. The circle without a dash lies beneath
 * them all as the track.
 */
function Donut({ groups, total, label }: { groups: readonly ToneGroup[]; total: number; label: string }) {
  const totalText = `${roundFigure(total)}`;
  return (
    <span className="breakdown-donut">
      <svg viewBox="0 0 42 42" aria-hidden="true">
        <circle {...circle} />
        {groups.map(({ key, color, share, start }) => (
          <circle
            key={key}
            {...circle}
            data-color={color}
            strokeDasharray={`${Math.max(0, share - gap)} 100`}
            strokeDashoffset={-start}
            transform="rotate(-90 21 21)"
          />
        ))}
      </svg>
      <span>
        <b style={lettersOf(totalText)}>{totalText}</b>
        <small dir="auto">{label}</small>
      </span>
    </span>
  );
}

/**
 * The bars compare groups with the first one, not with the total: values of 5, 3 and 2 fill 1, 0.6
 * and 0.4 of the width. This relies on the largest group coming first.
 */
function Legend({ groups, largest }: { groups: readonly ToneGroup[]; largest: number }) {
  return (
    <span className="breakdown-legend">
      {groups.map(({ key, label, value, color }) => (
        <span key={key} data-color={color}>
          <i />
          <span className="tile-name" dir="auto">
            {label}
          </span>
          <ShareBar share={value / largest} />
          <span className="tile-quiet">{`${roundFigure(value)}`}</span>
        </span>
      ))}
    </span>
  );
}
