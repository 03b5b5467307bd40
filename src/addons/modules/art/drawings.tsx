/*
 * Turns a share of progress into SVG shapes, one component for each picture. Each works out its
 * geometry from `share` alone or with `total`, keeps no state, and returns bare shapes that need
 * an `svg` around them. Where `done` is read, it adds or repaints a highlight and moves nothing.
 * The mountain's climber gets its place from `pointAlongPath`, so that it keeps up with the dashed
 * line behind it.
 */
import { useId } from "react";
import { type Point, pointAlongPath } from "./pointAlongPath.ts";

/* Each in a box of 64 by 64. `art.css` has their paints. */

export interface DrawingProps {
  /** From 0 to 1. */
  share: number;
  /** The goal is reached. */
  done: boolean;
  /**
   * Read by the steps alone, as their number.
   */
  total: number;
}

const clamp = (value: number) => Math.min(1, Math.max(0, value));

export function TreeArt({ share, done }: DrawingProps) {
  // The trunk grows from the ground at 56 up to 22. The leaves are full at a quarter.
  const top = 56 - 34 * share;
  const leaf = clamp(share / 0.25);
  // The crown begins after a share of 0.2. Clamping has to come before the power: a negative base
  // with a broken exponent gives NaN. At 0.6 it is 0.5 ** 0.7, about 0.62 of its full size.
  const crown = clamp((share - 0.2) / 0.8) ** 0.7;
  return (
    <>
      <ellipse className="art-inked" cx={32} cy={54} rx={4} ry={2.6} opacity={1 - clamp(share / 0.12)} />
      {share > 0 && <path className="art-ink" d={`M32 56V${top}`} strokeWidth={1.5 + 2.5 * share} />}
      {[-1, 1].map((side) => (
        <ellipse
          key={side}
          className="art-fill"
          cx={32 + side * 5 * leaf}
          cy={top}
          rx={5 * leaf}
          ry={2.6 * leaf}
          transform={`rotate(${-side * 30} 32 ${top})`}
        />
      ))}
      <circle className="art-dim" cx={32 - 9 * crown} cy={top + 5 * crown} r={9 * crown} />
      <circle className="art-dim" cx={32 + 9 * crown} cy={top + 4 * crown} r={10 * crown} />
      <circle className="art-fill" cx={32} cy={top - 2} r={14 * crown} />
      {done && (
        <>
          <circle className="art-pop" cx={26} cy={19} r={2.2} />
          <circle className="art-pop" cx={37} cy={14} r={2.2} />
          <circle className="art-pop" cx={36} cy={25} r={2.2} />
        </>
      )}
      <path className="art-line" d="M10 56H54" />
    </>
  );
}

/** Three waves: one more than the disc is wide, to drift by. */
const wave = "q8 -3 16 0q8 3 16 0".repeat(3);

export function WaterArt({ share }: DrawingProps) {
  // Ids count for the whole document, so two of these on one page need different ones to be
  // clipped by their own disc.
  const clip = useId();
  // The disc reaches from 7 to 57. The water line runs from 59 to 5, so that the waves are out of
  // sight below it at 0 and cover it wholly at 1.
  const disc = { cx: 32, cy: 32, r: 25 };
  return (
    <>
      <circle className="art-soft" {...disc} />
      <clipPath id={clip}>
        <circle {...disc} />
      </clipPath>
      <g clipPath={`url(#${clip})`}>
        <path className="art-fill art-wave" d={`M-32 ${59 - 54 * share}${wave}v64h-96z`} />
      </g>
      <circle className="art-line" {...disc} />
    </>
  );
}

/** From the foot of the mountain to its top. */
export const mountainTrail: readonly Point[] = [
  [12, 56],
  [30, 46],
  [22, 36],
  [36, 28],
  [31, 21],
  [40, 14],
];
/**
 * Each point turns into text as "12,56", which gives "M12,56L30,46" and so on.
 */
const trailPath = `M${mountainTrail.join("L")}`;

export function MountainArt({ share, done }: DrawingProps) {
  // Both this point and the dash, by `pathLength`, measure the trail by its length, so the climber
  // stands where the drawn way ends.
  const [x, y] = pointAlongPath(mountainTrail, share);
  return (
    <>
      <path className="art-soft" opacity={0.6} d="M2 56L18 36L34 56z" />
      <path className="art-soft" d="M8 56L40 14L58 56z" />
      <path className="art-trail" d={trailPath} />
      <path
        className="art-way"
        d={trailPath}
        pathLength={1}
        strokeDasharray={1}
        strokeDashoffset={1 - share}
      />
      <path className="art-ink" d="M40 14V4" strokeWidth={1.5} />
      <path className={done ? "art-pop" : "art-inked"} d="M40 4L49 7L40 10z" />
      <circle className="art-fill art-climber" cx={x} cy={y} r={3.4} />
    </>
  );
}

/**
 * The lit part goes down the right rim and back up along the shadow's edge. At 0 that edge lies on
 * the same rim and encloses nothing; at 0.25 it is 12 wide and leaves a crescent; at 0.5 its
 * radius is 0, which SVG draws as a straight line; at 1 it follows the left rim. The lit area is
 * thus the very share of the disc.
 */
export function MoonArt({ share, done }: DrawingProps) {
  // The shadow's edge is half an ellipse: it bends to the right until half is lit, then to the left.
  const edge = `A${24 * Math.abs(1 - 2 * share)} 24 0 0 ${share < 0.5 ? 0 : 1} 32 8`;
  return (
    <>
      <circle className="art-soft" cx={32} cy={32} r={24} />
      <path className="art-fill" d={`M32 8A24 24 0 0 1 32 56${edge}z`} />
      {done && (
        <>
          <circle className="art-pop" cx={6} cy={12} r={1.8} />
          <circle className="art-pop" cx={58} cy={8} r={1.4} />
          <circle className="art-pop" cx={59} cy={50} r={1.8} />
        </>
      )}
    </>
  );
}

export function StepsArt({ share, total }: DrawingProps) {
  // A total that is not whole, or not from 2 to 12, is drawn as ten steps.
  const count = Number.isInteger(total) && total >= 2 && total <= 12 ? total : 10;
  // Up to five steps stand in one row, more in two: 7 gives 4 columns, cells of 15 and a radius of
  // 5.7.
  const columns = count <= 5 ? count : Math.ceil(count / 2);
  const rows = Math.ceil(count / columns);
  const cell = 60 / columns;
  const radius = Math.min(0.38 * cell, 9);
  // Steps fill one after the other: a share of 0.35 of 10 is 3.5, so three are full, the fourth
  // has half its radius, and the rest have none.
  return Array.from({ length: count }, (_, index) => {
    const row = Math.floor(index / columns);
    const place = { cx: 2 + cell * ((index % columns) + 0.5), cy: 32 + (row - (rows - 1) / 2) * cell };
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: steps are told apart by their place
      <g key={index}>
        <circle className="art-soft" {...place} r={radius} />
        <circle className="art-fill" {...place} r={radius * clamp(share * count - index)} />
      </g>
    );
  });
}
