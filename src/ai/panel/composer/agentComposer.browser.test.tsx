import { useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import { AgentComposer } from "./AgentComposer.tsx";

test("stopping a run sends nothing of what was written meanwhile", async () => {
  const onSend = vi.fn();
  function Chat() {
    const [isBusy, setBusy] = useState(true);
    // A run ends at once when it is stopped.
    const stop = () => void Promise.resolve().then(() => setBusy(false));
    return (
      <AgentComposer
        text="And then this"
        onChange={() => {}}
        isBusy={isBusy}
        placeholder=""
        onSend={onSend}
        onStop={stop}
      />
    );
  }
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(<Chat />);
  await screen.getByRole("button", { name: "Stop" }).click();
  await expect.element(screen.getByRole("button", { name: "Send" })).toBeVisible();
  expect(onSend).not.toHaveBeenCalled();
  root.unmount();
});
