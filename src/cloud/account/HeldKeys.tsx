import type { HeldKey } from "../../api/contract/integrations.ts";

/** After a new password: what goes on with keys that somebody else who was in the account may have made. */
export function HeldKeys({ keys = [] }: { keys?: readonly HeldKey[] }) {
  if (keys.length === 0) return null;
  return (
    <div role="status" className="form-note held-keys">
      <p>
        These integrations still work with a key that was made in your account. Delete those that you don't
        know: open their workspace, then Settings → Integrations.
      </p>
      <ul>
        {keys.map(({ integration, teamName }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two may have one name, and none ever moves
          <li key={index}>
            <bdi dir="auto">{integration}</bdi> (<bdi dir="auto">{teamName}</bdi>)
          </li>
        ))}
      </ul>
    </div>
  );
}
