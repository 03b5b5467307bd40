/** A bar that is filled so far. */
export function ImportBar({
  percent,
  drawn = percent,
  label,
  isRunning = false,
}: {
  percent: number;
  /** How far it looks filled, where that is not the same. */
  drawn?: number;
  label: string;
  /** It goes on, and tells so; else it is a picture of something finished. */
  isRunning?: boolean;
}) {
  const progress = {
    role: "progressbar",
    "aria-valuemin": 0,
    "aria-valuemax": 100,
    "aria-valuenow": percent,
  };
  return (
    <div className="import-bar" aria-label={label} {...(isRunning ? progress : { role: "img" })}>
      <div style={{ inlineSize: `${drawn}%` }} />
    </div>
  );
}
