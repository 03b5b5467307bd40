import type { PointerEvent, Ref } from "react";
import { AgentFace } from "../../ui/brand/AgentFace.tsx";
import { ignoreSecondPress } from "../../ui/lastPress.ts";
import { Spinner } from "../../ui/Spinner.tsx";
import { useDesk, useDeskState } from "./desk/useDesk.ts";
import { magneticOffset } from "./magneticOffset.ts";
import "./agentLauncher.css";

function lookTo(event: PointerEvent<HTMLElement>): void {
  const { style } = event.currentTarget;
  const { x, y } = magneticOffset(event);
  style.setProperty("--look-x", `${x.toFixed(2)}px`);
  style.setProperty("--look-y", `${y.toFixed(2)}px`);
}

function lookAhead({ currentTarget: { style } }: PointerEvent<HTMLElement>): void {
  style.removeProperty("--look-x");
  style.removeProperty("--look-y");
}

/** What is left of the panel while it is closed: it tells whether the agent works, or waits for an answer. */
export function AgentLauncher({ ref, onOpen }: { ref: Ref<HTMLButtonElement>; onOpen(): void }) {
  const desk = useDesk();
  const state = useDeskState(({ runs }) => {
    const all = Object.values(runs);
    if (all.some(({ proposal }) => proposal)) return "waits";
    return all.some(({ isBusy }) => isBusy) ? "works" : "idle";
  });
  const open = () => {
    // The panel comes up where the button was.
    ignoreSecondPress();
    desk.showWaiting();
    onOpen();
  };
  const tips = {
    waits: "The agent is waiting for you to approve a change",
    works: "The agent is working",
    idle: "Ruvel agent: build databases, dashboards and pages",
  };
  const label = { waits: "Approve change", works: "Working…", idle: "Agent" }[state];
  return (
    <>
      <button
        ref={ref}
        type="button"
        className="agent-launcher"
        data-waits={state === "waits" || undefined}
        data-tip={tips[state]}
        onClick={open}
        onPointerMove={lookTo}
        onPointerLeave={lookAhead}
      >
        {state === "works" ? <Spinner size={15} /> : <AgentFace size={18} />}
        <span>{label}</span>
      </button>
      {/* Within the button it would be no part of its name. */}
      <span role="status" className="only-read-aloud">
        {state !== "idle" && tips[state]}
      </span>
    </>
  );
}
