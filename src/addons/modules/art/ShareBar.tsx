/** A bar that is full from a share of 1 on. */
export function ShareBar({ share }: { share: number }) {
  return (
    <span className="tile-bar" aria-hidden="true">
      <span style={{ inlineSize: `${Math.min(1, Math.max(0, share)) * 100}%` }} />
    </span>
  );
}
