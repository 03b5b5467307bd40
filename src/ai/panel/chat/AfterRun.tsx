import { Play, Undo2 } from "lucide-react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { useWorkspace } from "../../../store/workspace/useWorkspace.ts";
import { Button } from "../../../ui/Button.tsx";
import type { AgentMessage } from "../../agent/agentRecords.ts";
import { spendText } from "../../agent/agentSpend.ts";
import { usesHostedAi } from "../../agent/settings/hostedAi.ts";
import { canUndoChange } from "../../tools/undoAgentChange.ts";
import { continueChat } from "../desk/askAgent.ts";
import { undoChatChange } from "../desk/undoChatChange.ts";
import { useDesk, useDeskState, useRun } from "../desk/useDesk.ts";
import { focusComposer } from "./focusComposer.ts";

/** Whether the agent has still to answer: a request, the results of its steps, or a step that a reload cut short. */
const isUnfinished = (last: AgentMessage | undefined): boolean =>
  last !== undefined && (last.role === "user" || last.parts.some(({ type }) => type === "tool_call"));

/** What can be done once the agent is done, and what it used. */
export function AfterRun() {
  const desk = useDesk();
  const canContinue = useRun((run) => isUnfinished(run.messages.at(-1)));
  const lastChange = useRun((run) => run.applied.at(-1));
  const hasChanged = useRun((run) => run.applied.length > run.appliedBefore);
  const canUndo = useWorkspace((now) => lastChange !== undefined && canUndoChange(lastChange, now));
  const undo = () => {
    focusComposer();
    const error = undoChatChange(desk, desk.state.chatId);
    if (error) desk.changeRun(desk.state.chatId, () => ({ error, isPaused: false }));
  };
  return (
    <div className="agent-after">
      {hasChanged && !canContinue && <span>Done. The changed page is open.</span>}
      {canContinue && (
        <Button
          icon={Play}
          data-tip="Carry on from where the agent stopped"
          onClick={() => {
            focusComposer();
            void continueChat(desk);
          }}
        >
          Continue
        </Button>
      )}
      {canUndo && (
        <Button icon={Undo2} onClick={undo}>
          Undo last change
        </Button>
      )}
      <Spend />
    </div>
  );
}

function Spend() {
  const account = useAccount();
  const spent = useRun((run) => run.spent);
  const isHosted = useDeskState(({ settings }) => settings !== undefined && usesHostedAi(settings, account));
  if (spent.tokens === 0) return null;
  const tip = spent.unpriced
    ? "This provider doesn't report prices, so only tokens are counted for some calls."
    : "What this chat has used, from the provider's token counts.";
  return (
    <span className="agent-spend" data-tip={tip}>
      <span>This chat:</span>{" "}
      <span>{spendText(isHosted ? { ...spent, cost: 0, unpriced: true } : spent)}</span>
    </span>
  );
}
