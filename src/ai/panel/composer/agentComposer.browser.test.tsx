/*
 * Mounts the composer in a real browser and presses Stop, to show that the same press doesn't also
 * submit the form.
 */
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import { AgentComposer } from "./AgentComposer.tsx";

/** A run that ends at once when it is stopped, while the next request is written. */
function RunningChat({ onSend }: { onSend(): void }) {
  // The stop handler clears this in a microtask, so Send may replace Stop before the browser is
  // done with the click.
  const [isBusy, setBusy] = useState(true);
  return (
    <AgentComposer
      text="And then this"
      onChange={() => {}}
      isBusy={isBusy}
      placeholder=""
      onSend={onSend}
      onStop={() => void Promise.resolve().then(() => setBusy(false))}
    />
  );
}

test("stopping a run sends nothing of what was written meanwhile", async () => {
  const onSend = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(<RunningChat onSend={onSend} />);
  await screen.getByRole("button", { name: "Stop" }).click();
  // Waits until the buttons have changed places; checked earlier, the next line would prove
  // nothing.
  await expect.element(screen.getByRole("button", { name: "Send" })).toBeVisible();
  expect(onSend).not.toHaveBeenCalled();
  root.unmount();
});
