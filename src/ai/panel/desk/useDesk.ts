import { createContext, use, useSyncExternalStore } from "react";
import type { AgentDesk, DeskState } from "./agentDesk.ts";

export const DeskContext = createContext<AgentDesk | null>(null);

export function useDesk(): AgentDesk {
  const desk = use(DeskContext);
  if (!desk) throw new Error("There is no agent here");
  return desk;
}

/** A part of what the panel remembers; the component follows only that part. */
export function useDeskState<Selected>(select: (state: DeskState, desk: AgentDesk) => Selected): Selected {
  const desk = useDesk();
  return useSyncExternalStore(desk.subscribe, () => select(desk.state, desk));
}

/** A part of the chat in view. */
export function useRun<Selected>(select: (run: ReturnType<AgentDesk["run"]>) => Selected): Selected {
  return useDeskState((_state, desk) => select(desk.run()));
}
