import "./art.css";

/** Fills clockwise from the top; takes the tone of what it stands in. */
export function ProgressRing({ share, size = 44 }: { share: number; size?: number }) {
  const circle = { cx: 20, cy: 20, r: 16 };
  return (
    <svg className="tile-ring" viewBox="0 0 40 40" width={size} height={size} aria-hidden="true">
      <circle {...circle} />
      {share > 0 && (
        <circle
          {...circle}
          pathLength={1}
          strokeDasharray={`${Math.min(1, share)} 1`}
          transform="rotate(-90 20 20)"
        />
      )}
    </svg>
  );
}
